import type { ComponentProps, ReactNode } from 'react'
import { NATIVE_FIELD_CLASS, NativeRow } from '../native'
import { OptionSelect } from './OptionSelect'

interface SelectRowProps extends Omit<ComponentProps<typeof OptionSelect>, 'className'> {
  /** Also names the field. */
  label: string
  hint?: ReactNode
  controlClassName?: string
}

/** A setting that is one of several. */
export function SelectRow({ label, hint, controlClassName, ...select }: SelectRowProps) {
  return (
    <NativeRow label={label} hint={hint} controlClassName={controlClassName}>
      <OptionSelect aria-label={label} className={`${NATIVE_FIELD_CLASS} w-full`} {...select} />
    </NativeRow>
  )
}
