import { useState } from 'react'
import { authService } from '@/core/session/session'
import { BackToSignIn } from '../BackToSignIn'
import { PlainForm } from '../PlainForm'
import { PlainFrame } from '../PlainFrame'

/** Has a link sent with which one chooses a new password. */
export function ForgotPasswordPage() {
  const [sentTo, setSentTo] = useState<string | null>(null)
  if (sentTo) {
    return (
      <PlainFrame
        title="Check your email"
        description={`If there is an account for ${sentTo}, a link to choose a new password is on its way.`}
      >
        <BackToSignIn />
      </PlainFrame>
    )
  }
  return (
    <PlainFrame
      title="Forgot your password?"
      description="We'll send you a link with which you can choose a new one."
    >
      <PlainForm
        fields={[{ name: 'email', label: 'Email', type: 'email', autoComplete: 'email' }]}
        submitLabel="Send link"
        onSubmit={async ({ email }) => {
          await authService.forgotPassword({ email })
          setSentTo(email)
        }}
      />
      <BackToSignIn />
    </PlainFrame>
  )
}
