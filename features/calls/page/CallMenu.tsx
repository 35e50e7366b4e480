import type { ComponentProps } from 'react'
import { RowMenu, type RowMenuProps } from '@/ui/lists/RowMenu'
import { CallMenuItems } from './CallMenuItems'

export default function CallMenu({ groups, ...menu }: RowMenuProps & ComponentProps<typeof CallMenuItems>) {
  return (
    <RowMenu {...menu}>
      <CallMenuItems groups={groups} />
    </RowMenu>
  )
}
