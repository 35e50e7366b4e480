import type { ComponentProps, ReactNode } from 'react'
import { NativeRow } from '../native'
import { Switch } from './Switch'

interface SwitchRowProps extends ComponentProps<typeof Switch> {
  /** Also names the switch, unless an `aria-label` does. */
  label: string
  hint?: ReactNode
}

/** A setting that is on or off. */
export function SwitchRow({ label, hint, ...props }: SwitchRowProps) {
  return (
    <NativeRow label={label} hint={hint} controlClassName="w-auto">
      <Switch aria-label={label} {...props} />
    </NativeRow>
  )
}
