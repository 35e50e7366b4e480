import { LifeBuoy, LoaderCircle } from 'lucide-react'
import { type FormEvent, useEffect, useEffectEvent, useId, useRef, useState } from 'react'
import { Button } from '@/ui/controls/Button'
import { Label } from '@/ui/controls/Label'
import { NativeGroup } from '@/ui/native'
import { ErrorNote, InfoNote } from '../Notes'
import { ChoiceRow } from './ChoiceRow'
import {
  type CodeSource,
  isSentBy,
  RESEND_COOLDOWN_SECONDS,
  sentText,
  TWO_FACTOR_METHOD_META,
  type TwoFactorMethodType,
} from './methods'
import { TwoFactorCodeInput } from './TwoFactorCodeInput'
import { TwoFactorApiError } from './twoFactorClient'
import { useCountdown } from './useCountdown'
import { type OnFatal, useFailure } from './useFailure'

interface VerifyMethod {
  type: TwoFactorMethodType
  hint: string | null
}

interface TwoFactorVerifyProps {
  methods: readonly VerifyMethod[]
  initial?: CodeSource
  recoveryAvailable: boolean
  send(method: CodeSource): Promise<unknown>
  /** What comes after the right code is the caller's. */
  verify(method: CodeSource, code: string): Promise<unknown>
  submitLabel: string
  onFatal?: OnFatal
}

/** Asks for a code from any of the user's methods. */
export function TwoFactorVerify(props: TwoFactorVerifyProps) {
  const { methods, initial, recoveryAvailable, send, verify, submitLabel, onFatal } = props
  const [method, setMethod] = useState<CodeSource>(initial ?? methods[0]?.type ?? 'recovery')
  const [isChoosing, setChoosing] = useState(false)
  const [code, setCode] = useState('')
  const [isVerifying, setVerifying] = useState(false)
  const { error, clearError, fail } = useFailure(onFatal)
  const { sendCode, isSending, isSent, cooldown } = useSentCodes(method, send, { clearError, fail })
  const field = useRef<HTMLInputElement>(null)
  const fieldId = useId()

  async function submit(event: FormEvent) {
    event.preventDefault()
    if (!code.trim() || isVerifying) return
    setVerifying(true)
    clearError()
    try {
      await verify(method, code.trim())
    } catch (failure) {
      setCode('')
      fail(failure)
      field.current?.focus()
    }
    setVerifying(false)
  }

  function choose(chosen: CodeSource) {
    setMethod(chosen)
    setCode('')
    clearError()
    setChoosing(false)
  }

  if (isChoosing) {
    return (
      <MethodList
        methods={methods}
        recoveryAvailable={recoveryAvailable}
        onChoose={choose}
        onBack={() => setChoosing(false)}
      />
    )
  }
  const hasChoice = methods.length > 1 || recoveryAvailable || method === 'recovery'
  const note = noteOf(method, { isSending, isSent, hint: methods.find(one => one.type === method)?.hint })
  return (
    <form onSubmit={submit} data-unsaved={code !== ''} className="flex flex-col gap-3">
      {error && <ErrorNote>{error}</ErrorNote>}
      {note && <InfoNote>{note}</InfoNote>}
      <Label htmlFor={fieldId}>{method === 'recovery' ? 'Recovery code' : 'Verification code'}</Label>
      <TwoFactorCodeInput
        key={method}
        id={fieldId}
        ref={field}
        value={code}
        onChange={setCode}
        isRecovery={method === 'recovery'}
      />
      <Button type="submit" disabled={isVerifying || !code.trim()} aria-label={submitLabel}>
        {isVerifying ? <LoaderCircle className="animate-spin" /> : submitLabel}
      </Button>
      {isSentBy(method) && (
        <Button
          type="button"
          variant="outline"
          disabled={isVerifying || isSending || cooldown > 0}
          onClick={() => void sendCode()}
        >
          <ResendText isSending={isSending} cooldown={cooldown} />
        </Button>
      )}
      {hasChoice && (
        <Button type="button" variant="ghost" disabled={isVerifying} onClick={() => setChoosing(true)}>
          Use another method
        </Button>
      )}
    </form>
  )
}

export function ResendText({ isSending = false, cooldown }: { isSending?: boolean; cooldown: number }) {
  if (isSending) return <LoaderCircle aria-label="Sending a code" className="animate-spin" />
  return cooldown > 0 ? <span className="tabular-nums">Resend code in {cooldown}s</span> : 'Resend code'
}

function noteOf(method: CodeSource, code: { isSending: boolean; isSent: boolean; hint?: string | null }) {
  if (method === 'recovery') return 'Enter one of your recovery codes. Each code works once.'
  if (method === 'totp') return 'Enter the 6-digit code from your authenticator app.'
  if (code.isSending) return 'Sending a code…'
  return code.isSent ? sentText(method, code.hint) : null
}

type Failure = Pick<ReturnType<typeof useFailure>, 'clearError' | 'fail'>

/** Sends a method's first code as soon as it is chosen, later ones when asked to. */
function useSentCodes(
  method: CodeSource,
  send: (method: CodeSource) => Promise<unknown>,
  { clearError, fail }: Failure,
) {
  const [states, setStates] = useState<Partial<Record<CodeSource, 'sending' | 'sent'>>>({})
  const [cooldown, setCooldown] = useCountdown()
  const shown = useRef(method)
  shown.current = method

  async function sendCode() {
    const before = states[method]
    const become = (state: typeof before) => setStates(states => ({ ...states, [method]: state }))
    become('sending')
    clearError()
    try {
      await send(method).catch(failure => {
        // An earlier code is still good, such as one sent before the page was reloaded.
        if (!(failure instanceof TwoFactorApiError && failure.code === 'resend_too_soon')) throw failure
      })
      become('sent')
      setCooldown(RESEND_COOLDOWN_SECONDS)
    } catch (failure) {
      become(before)
      const isFatal = failure instanceof TwoFactorApiError && failure.endsChallenge
      // The reason has no place under the method that was chosen meanwhile.
      if (isFatal || shown.current === method) fail(failure)
    }
  }

  const sendFirst = useEffectEvent((method: CodeSource) => {
    if (isSentBy(method) && !states[method]) void sendCode()
  })
  useEffect(() => sendFirst(method), [method])

  return { sendCode, isSending: states[method] === 'sending', isSent: states[method] === 'sent', cooldown }
}

interface MethodListProps extends Pick<TwoFactorVerifyProps, 'methods' | 'recoveryAvailable'> {
  onChoose(method: CodeSource): void
  onBack(): void
}

function MethodList({ methods, recoveryAvailable, onChoose, onBack }: MethodListProps) {
  return (
    <div className="flex flex-col gap-3">
      <NativeGroup>
        {methods.map(({ type, hint }, index) => {
          const { icon, label } = TWO_FACTOR_METHOD_META[type]
          return (
            <ChoiceRow
              key={type}
              icon={icon}
              label={label}
              hint={hint}
              isFirst={index === 0}
              onChoose={() => onChoose(type)}
            />
          )
        })}
        {recoveryAvailable && (
          <ChoiceRow
            icon={LifeBuoy}
            label="Recovery code"
            hint="One of the codes you saved when you turned on 2FA"
            onChoose={() => onChoose('recovery')}
          />
        )}
      </NativeGroup>
      <Button type="button" variant="ghost" onClick={onBack}>
        Back
      </Button>
    </div>
  )
}
