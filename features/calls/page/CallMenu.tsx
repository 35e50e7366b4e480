import type { ComponentProps } from 'react'
import { RowMenu, type RowMenuProps } from '@/ui/lists/RowMenu'
import { RowMenuItems } from '@/ui/overlays/useRowMenu'

export default function CallMenu({ entries, ...menu }: RowMenuProps & ComponentProps<typeof RowMenuItems>) {
  return (
    <RowMenu {...menu}>
      <RowMenuItems entries={entries} />
    </RowMenu>
  )
}
