import { Fragment } from 'react'
import { DropdownMenuItem, DropdownMenuSeparator } from '@/ui/overlays/DropdownMenu'
import type { CallAction } from './callActions'

/** The entries of a call's menu inside the page. */
export function CallMenuItems({ groups }: { groups: readonly CallAction[][] }) {
  return groups.map((group, index) => (
    <Fragment key={index}>
      {index > 0 && <DropdownMenuSeparator />}
      {group.map(({ id, label, Icon, isDisabled, isDestructive, run }) => (
        <DropdownMenuItem
          key={id}
          disabled={isDisabled}
          variant={isDestructive ? 'destructive' : 'default'}
          onSelect={({ target }) => {
            const { left: x, top: y } = (target as Element).getBoundingClientRect()
            run({ x, y })
          }}
        >
          <Icon />
          {label}
        </DropdownMenuItem>
      ))}
    </Fragment>
  ))
}
