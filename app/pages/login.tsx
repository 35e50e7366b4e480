import { LoginPage } from '@/features/sign-in/LoginPage'
import { WindowBar } from '@/shell/WindowBar'

export default function Login() {
  return (
    <>
      <LoginPage />
      <WindowBar />
    </>
  )
}
