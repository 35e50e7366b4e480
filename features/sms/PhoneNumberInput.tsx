import { type ChangeEvent, type ComponentProps, useLayoutEffect, useRef, useState } from 'react'
import { digitsOf } from '@/core/phoneText'
import { Input } from '@/ui/Input'
import { caretAfterDigits, formatAsYouTypeNational, toRawValue, useCompanyCountry } from './phoneNumberText'

interface PhoneNumberInputProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'type' | 'ref'> {
  /** "+" and digits, or digits without the company country's code. */
  value: string
  onChange: (value: string) => void
}

/** A number field that formats while one types and keeps the caret behind the same digit. */
export function PhoneNumberInput({
  value,
  onChange,
  placeholder = 'Enter phone number',
  ...props
}: PhoneNumberInputProps) {
  const country = useCompanyCountry()
  const field = useRef<HTMLInputElement>(null)
  /** Anew for each edit, also for one that leaves the number as it was. */
  const [edit, setEdit] = useState<{ digitsBeforeCaret: number } | null>(null)

  useLayoutEffect(() => {
    const input = field.current
    if (!edit || !input) return
    const caret = caretAfterDigits(input.value, edit.digitsBeforeCaret)
    input.setSelectionRange(caret, caret)
  }, [edit])

  function takeEdit({ target }: ChangeEvent<HTMLInputElement>) {
    const beforeCaret = target.value.slice(0, target.selectionStart ?? target.value.length)
    setEdit({ digitsBeforeCaret: digitsOf(beforeCaret).length })
    onChange(toRawValue(target.value, country))
  }

  return (
    <Input
      inputMode="tel"
      autoComplete="tel"
      {...props}
      ref={field}
      type="tel"
      placeholder={placeholder}
      value={formatAsYouTypeNational(value, country)}
      onChange={takeEdit}
    />
  )
}
