import { useId, useState } from 'react'
import { Button } from '@/ui/controls/Button'
import { Label } from '@/ui/controls/Label'
import { BackToSignIn } from '../BackToSignIn'
import { PlainForm } from '../PlainForm'
import { PlainFrame } from '../PlainFrame'
import { TwoFactorCodeInput } from '../two-factor/TwoFactorCodeInput'
import { normalizeTwoFactorPhone, TwoFactorPhoneInput } from '../two-factor/TwoFactorPhoneInput'
import { registrationNextStep } from './handOff'
import { useStep } from './useStep'

/** Two steps in one place: the number, and the code that was sent to it. */
export function RegisterPhoneVerificationPage() {
  const [isSent, setSent] = useState(() => registrationNextStep() === 'phone_verify')
  return isSent ? (
    <CodeForm onBack={() => setSent(false)} />
  ) : (
    <PhoneForm onSent={() => setSent(registrationNextStep() === 'phone_verify')} />
  )
}

function PhoneForm({ onSent }: { onSent(): void }) {
  const id = useId()
  const start = useStep('phone-start')
  const [phone, setPhone] = useState('')
  const [isInvalid, setInvalid] = useState(false)
  return (
    <PlainFrame title="What's your phone number?" description="We'll send you a code to check it.">
      <PlainForm
        submitLabel="Send code"
        onSubmit={async () => {
          const digits = normalizeTwoFactorPhone(phone)
          setInvalid(!digits)
          if (!digits) throw new Error('Enter a valid phone number with country code.')
          await start({ phone: digits })
          onSent()
        }}
      >
        <div className="flex flex-col gap-2">
          <Label htmlFor={id}>Phone number</Label>
          <TwoFactorPhoneInput
            id={id}
            value={phone}
            isInvalid={isInvalid}
            onChange={text => {
              setPhone(text)
              setInvalid(false)
            }}
          />
        </div>
      </PlainForm>
      <BackToSignIn />
    </PlainFrame>
  )
}

function CodeForm({ onBack }: { onBack(): void }) {
  const id = useId()
  const verify = useStep('phone-verify')
  const [code, setCode] = useState('')
  return (
    <PlainFrame title="Check your phone" description="Enter the code that we sent you.">
      <PlainForm submitLabel="Continue" onSubmit={() => verify({ code })}>
        <div className="flex flex-col gap-2">
          <Label htmlFor={id}>Verification code</Label>
          <TwoFactorCodeInput id={id} value={code} onChange={setCode} />
        </div>
      </PlainForm>
      <Button variant="ghost" className="mt-2 w-full" onClick={onBack}>
        Use another number
      </Button>
      <BackToSignIn />
    </PlainFrame>
  )
}
