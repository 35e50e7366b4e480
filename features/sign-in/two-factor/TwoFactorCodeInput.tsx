import type { Ref } from 'react'
import { digitsOf } from '@/core/text/phoneText'
import { Input } from '@/ui/controls/Input'

const CODE_LENGTH = 10
const RECOVERY_CODE_LENGTH = 12

interface TwoFactorCodeInputProps {
  id: string
  value: string
  onChange(code: string): void
  /** Takes a recovery code as it is written; other codes are digits alone. */
  isRecovery?: boolean
  ref?: Ref<HTMLInputElement>
}

export function TwoFactorCodeInput({ isRecovery = false, onChange, ...props }: TwoFactorCodeInputProps) {
  const read = (text: string) =>
    isRecovery ? text.slice(0, RECOVERY_CODE_LENGTH) : digitsOf(text).slice(0, CODE_LENGTH)
  return (
    <Input
      {...props}
      onChange={event => onChange(read(event.target.value))}
      inputMode={isRecovery ? 'text' : 'numeric'}
      autoComplete="one-time-code"
      autoCapitalize="none"
      spellCheck={false}
      autoFocus
      placeholder={isRecovery ? 'xxxx-xxxx' : '123456'}
      className="text-center font-mono tracking-[0.3em]"
    />
  )
}
