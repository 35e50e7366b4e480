import { ForgotPasswordPage } from '@/features/sign-in/password/ForgotPasswordPage'
import { WindowBar } from '@/shell/WindowBar'

export default function ForgotPassword() {
  return (
    <>
      <ForgotPasswordPage />
      <WindowBar />
    </>
  )
}
