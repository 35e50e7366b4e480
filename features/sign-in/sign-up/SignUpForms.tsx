import { Link, Navigate, useSearchParams } from 'react-router'
import { Button } from '@/ui/controls/Button'
import { BackToSignIn } from '../BackToSignIn'
import { PlainForm } from '../PlainForm'
import { PlainFrame } from '../PlainFrame'
import { registrationNextStep, stepRoute } from './handOff'
import { useStep } from './useStep'

const firstName = { name: 'firstName', label: 'First name', autoComplete: 'given-name' } as const
const lastName = { name: 'lastName', label: 'Last name', autoComplete: 'family-name' } as const
const companyName = { name: 'companyName', label: 'Company name', autoComplete: 'organization' } as const
const email = { name: 'email', label: 'Email', type: 'email', autoComplete: 'email' } as const
const password = {
  name: 'password',
  label: 'Password',
  type: 'password',
  autoComplete: 'new-password',
} as const

/** Goes on where a sign-up was left. */
export function RegisterPage() {
  const nextStep = registrationNextStep()
  return <Navigate to={nextStep ? stepRoute(nextStep) : '/register/email'} replace />
}

export function RegisterEmailPage() {
  const send = useStep('email')
  return (
    <PlainFrame title="Create your account" description="You'll sign in with this email and password.">
      {/* A new sign-up: what an earlier one left does not belong to it. */}
      <PlainForm fields={[email, password]} submitLabel="Continue" onSubmit={values => send(values, null)} />
      <BackToSignIn />
    </PlainFrame>
  )
}

export function RegisterBusinessProfilePage() {
  const send = useStep('business-profile')
  return (
    <PlainFrame title="Tell us about your business">
      <PlainForm fields={[firstName, lastName, companyName]} submitLabel="Continue" onSubmit={v => send(v)} />
      <BackToSignIn />
    </PlainFrame>
  )
}

export function RegisterPersonalProfilePage() {
  const send = useStep('personal-usage')
  return (
    <PlainFrame title="What's your name?">
      <PlainForm fields={[firstName, lastName]} submitLabel="Continue" onSubmit={values => send(values)} />
      <BackToSignIn />
    </PlainFrame>
  )
}

export function RegisterCompanyPage() {
  const send = useStep('company')
  return (
    <PlainFrame title="What's your company called?">
      <PlainForm fields={[companyName]} submitLabel="Continue" onSubmit={values => send(values)} />
      <BackToSignIn />
    </PlainFrame>
  )
}

/** A colleague has opened the account already; a name and a password are missing. */
export function AcceptInvitePage() {
  const [query] = useSearchParams()
  const send = useStep('accept-invite')
  return (
    <PlainFrame title="Join your team" description="Choose how colleagues see you, and your password.">
      <PlainForm
        fields={[firstName, lastName, password]}
        submitLabel="Join"
        firstError={query.get('error')}
        onSubmit={values => send(values, query.get('token'))}
      />
      <BackToSignIn />
    </PlainFrame>
  )
}

export function RegisterSuccessPage() {
  return (
    <PlainFrame title="You're all set" description="Your account is ready. Sign in to start.">
      <Button asChild className="w-full">
        <Link to="/login">Sign in</Link>
      </Button>
    </PlainFrame>
  )
}

export function RegisterWelcomePage() {
  return (
    <PlainFrame title="Welcome to Marnu!" description="Calls, texts, chat and mail wait in one place.">
      <Button asChild className="w-full">
        <Link to="/inbox">Open the inbox</Link>
      </Button>
    </PlainFrame>
  )
}
