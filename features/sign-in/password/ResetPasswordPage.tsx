import { useState } from 'react'
import { useSearchParams } from 'react-router'
import { authService } from '@/core/session/session'
import { BackToSignIn } from '../BackToSignIn'
import { PlainForm } from '../PlainForm'
import { PlainFrame } from '../PlainFrame'

/** Where the link of the mail leads. */
export function ResetPasswordPage() {
  const [query] = useSearchParams()
  const [isDone, setDone] = useState(false)
  if (isDone) {
    return (
      <PlainFrame title="Your password is changed" description="Sign in with the new one.">
        <BackToSignIn />
      </PlainFrame>
    )
  }
  return (
    <PlainFrame title="Choose a new password">
      <PlainForm
        fields={[
          { name: 'password', label: 'New password', type: 'password', autoComplete: 'new-password' },
          {
            name: 'passwordConfirmation',
            label: 'Repeat the password',
            type: 'password',
            autoComplete: 'new-password',
          },
        ]}
        submitLabel="Change password"
        onSubmit={async ({ password, passwordConfirmation }) => {
          if (password !== passwordConfirmation) throw new Error('The passwords do not match.')
          await authService.resetPassword({ token: query.get('token') ?? '', password, passwordConfirmation })
          setDone(true)
        }}
      />
      <BackToSignIn />
    </PlainFrame>
  )
}
