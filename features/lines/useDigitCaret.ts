import { type RefObject, useLayoutEffect, useState } from 'react'
import { digitsOf } from '@/core/text/phoneText'
import { caretAfterDigits } from './phoneNumberText'

/** For a field that formats a number while one types: puts the caret behind so many digits again. */
export function useDigitCaret(
  field: RefObject<HTMLInputElement | null>,
): (digitsBeforeCaret: number) => void {
  /** Anew for each edit, also for one that leaves the number as it was. */
  const [edit, setEdit] = useState<{ digitsBeforeCaret: number } | null>(null)

  useLayoutEffect(() => {
    const input = field.current
    if (!edit || !input) return
    const caret = caretAfterDigits(input.value, edit.digitsBeforeCaret)
    input.setSelectionRange(caret, caret)
  }, [edit, field])

  return digitsBeforeCaret => setEdit({ digitsBeforeCaret })
}

export function countDigitsBeforeCaret({ value, selectionStart }: HTMLInputElement): number {
  return digitsOf(value.slice(0, selectionStart ?? value.length)).length
}
