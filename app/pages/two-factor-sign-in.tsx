import { TwoFactorSignInPage } from '@/features/sign-in/two-factor/TwoFactorSignInPage'
import { WindowBar } from '@/shell/WindowBar'

export default function TwoFactorSignIn() {
  return (
    <>
      <TwoFactorSignInPage />
      <WindowBar />
    </>
  )
}
