import { SignUpPages } from '@/features/sign-in/sign-up/SignUpPages'
import { WindowBar } from '@/shell/WindowBar'

export default function SignUp() {
  return (
    <>
      <SignUpPages />
      <WindowBar />
    </>
  )
}
