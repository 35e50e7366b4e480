import type { ReactNode } from 'react'
import { DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from '../overlays/DropdownMenu'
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
      <DropdownMenu open={open} onOpenChange={onOpenChange}>
        <DropdownMenuTrigger asChild>{trigger}</DropdownMenuTrigger>
        <DropdownMenuContent align="end" className="w-48">
          {children}
        </DropdownMenuContent>
      </DropdownMenu>
      <PointerMenu point={point} onClose={onLeavePoint} className="w-48">
        {children}
      </PointerMenu>
    </>
  )
}
