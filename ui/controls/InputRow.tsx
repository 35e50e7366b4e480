import type { ComponentProps, ReactNode } from 'react'
import { cn } from '@/core/cn'
import { NATIVE_FIELD_CLASS, NativeRow } from '../native'
import { Input } from './Input'

interface InputRowProps extends Omit<ComponentProps<typeof Input>, 'onChange'> {
  /** Also names the field. */
  label: string
  hint?: ReactNode
  /** What speaks against the text, in place of the hint. */
  error?: string
  controlClassName?: string
  onChange?(text: string): void
}

/** A setting that is typed. */
export function InputRow(props: InputRowProps) {
  const { label, hint, error, controlClassName, onChange, className, ...field } = props
  return (
    <NativeRow
      label={label}
      hint={error ? <FieldError>{error}</FieldError> : hint}
      controlClassName={controlClassName}
    >
      <Input
        aria-label={label}
        aria-invalid={Boolean(error)}
        autoComplete="off"
        onChange={event => onChange?.(event.target.value)}
        className={cn(NATIVE_FIELD_CLASS, className)}
        {...field}
      />
    </NativeRow>
  )
}

export const FieldError = ({ children }: { children: string }) => (
  <span role="alert" className="text-destructive">
    {children}
  </span>
)
