import { AsYouType, parsePhoneNumberFromString } from 'libphonenumber-js'
import { useRef } from 'react'
import { digitsOf } from '@/core/text/phoneText'
import { countDigitsBeforeCaret, useDigitCaret } from '@/features/lines/useDigitCaret'
import { Input } from '@/ui/controls/Input'

interface TwoFactorPhoneInputProps {
  id: string
  /** With its "+". */
  value: string
  onChange(value: string): void
  isInvalid: boolean
  describedBy?: string
}

/** A number with its country code: the "+" is always there. */
export function TwoFactorPhoneInput({
  id,
  value,
  onChange,
  isInvalid,
  describedBy,
}: TwoFactorPhoneInputProps) {
  const field = useRef<HTMLInputElement>(null)
  const keepCaretAfter = useDigitCaret(field)
  return (
    <div className="flex gap-2">
      <span
        aria-hidden
        className="flex h-9 w-9 shrink-0 items-center justify-center rounded-md border border-border text-muted-foreground"
      >
        +
      </span>
      <Input
        id={id}
        ref={field}
        type="tel"
        autoComplete="tel"
        autoFocus
        placeholder="1 (555) 000-0000"
        aria-invalid={isInvalid}
        aria-describedby={describedBy}
        value={value.replace(/^\+/, '')}
        onChange={({ target }) => {
          keepCaretAfter(countDigitsBeforeCaret(target))
          onChange(new AsYouType().input(`+${target.value.replace(/^\+/, '')}`))
        }}
      />
    </div>
  )
}

/** The digits of a number that exists, else null. */
export function normalizeTwoFactorPhone(text: string): string | null {
  const digits = digitsOf(text)
  return parsePhoneNumberFromString(`+${digits}`)?.isValid() ? digits : null
}
