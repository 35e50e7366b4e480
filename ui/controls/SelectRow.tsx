import type { ComponentProps, ReactNode } from 'react'
import { NATIVE_FIELD_CLASS, NativeRow } from '../native'
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from './Select'

interface SelectRowProps extends ComponentProps<typeof Select> {
  /** Also names the field. */
  label: string
  hint?: ReactNode
  placeholder?: string
  controlClassName?: string
  options: readonly { value: string; label: ReactNode }[]
}

/** A setting that is one of several. */
export function SelectRow(props: SelectRowProps) {
  const { label, hint, placeholder, controlClassName, options, ...select } = props
  return (
    <NativeRow label={label} hint={hint} controlClassName={controlClassName}>
      <Select {...select}>
        <SelectTrigger aria-label={label} className={`${NATIVE_FIELD_CLASS} w-full`}>
          <SelectValue placeholder={placeholder} />
        </SelectTrigger>
        <SelectContent>
          {options.map(option => (
            <SelectItem key={option.value} value={option.value}>
              {option.label}
            </SelectItem>
          ))}
        </SelectContent>
      </Select>
    </NativeRow>
  )
}
