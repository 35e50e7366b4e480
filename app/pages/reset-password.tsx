import { ResetPasswordPage } from '@/features/sign-in/password/ResetPasswordPage'
import { WindowBar } from '@/shell/WindowBar'

export default function ResetPassword() {
  return (
    <>
      <ResetPasswordPage />
      <WindowBar />
    </>
  )
}
