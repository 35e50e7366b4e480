import { type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from './DropdownMenu'

export interface Point {
  x: number
  y: number
}

interface PointerMenuProps {
  /** Where the user right-clicked, in the window; null while the menu is closed. */
  point: Point | null
  onClose(): void
  className?: string
  /** The entries of a drop-down menu. */
  children: ReactNode
}

/** A drop-down menu that opens at the pointer. */
export function PointerMenu({ point, onClose, className, children }: PointerMenuProps) {
  const [corner, setCorner] = useState(point)
  if (point && point !== corner) setCorner(point)
  const before = useRef<Element>(null)
  useLayoutEffect(() => {
    if (point) before.current = document.activeElement
  }, [point])
  if (!corner) return null
  return (
    <DropdownMenu open={point !== null} onOpenChange={open => !open && onClose()}>
      {createPortal(
        <DropdownMenuTrigger asChild>
          <span
            aria-hidden
            tabIndex={-1}
            className="pointer-events-none fixed size-0 outline-none"
            style={{ left: corner.x, top: corner.y }}
            // Closing gives the focus back to the trigger, which hands it on to where it was.
            onFocus={() => before.current instanceof HTMLElement && before.current.focus()}
          />
        </DropdownMenuTrigger>,
        document.body,
      )}
      <DropdownMenuContent align="start" sideOffset={0} className={className}>
        {children}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
