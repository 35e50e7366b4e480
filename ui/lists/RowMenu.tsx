import type { ReactNode } from 'react'
import { ButtonMenu } from '../overlays/DropdownMenu'
import type { LateMenuParts } from '../overlays/LateMenu'
import { type Point, PointerMenu } from '../overlays/PointerMenu'

export interface RowMenuProps extends LateMenuParts {
  /** Where the row was right-clicked. */
  point: Point | null
  onLeavePoint(): void
}

/** The menu of a `PeerRow`: below its button, or at the pointer. */
export function RowMenu(props: RowMenuProps & { children: ReactNode }) {
  const { trigger, open, onOpenChange, point, onLeavePoint, children } = props
  return (
    <>
      <ButtonMenu trigger={trigger} open={open} onOpenChange={onOpenChange} align="end" className="w-48">
        {children}
      </ButtonMenu>
      <PointerMenu point={point} onClose={onLeavePoint} className="w-48">
        {children}
      </PointerMenu>
    </>
  )
}
