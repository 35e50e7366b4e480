import { type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { cn } from '@/core/cn'
import { DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from './DropdownMenu'
import { type Point, usePointerPlace } from './usePointerPlace'

export type { Point }

/** Pixels that a hand moves the pointer during a mere click. */
const STILL = 5

interface PointerMenuProps {
  /** Where the user right-clicked, in the window; null while the menu is closed. */
  point: Point | null
  onClose(): void
  className?: string
  /** The entries of a drop-down menu. */
  children: ReactNode
}

/** A drop-down menu that opens at the pointer, or as near to it as the window has room. */
export function PointerMenu({ point, ...props }: PointerMenuProps) {
  const [corner, setCorner] = useState(point)
  if (point && point !== corner) setCorner(point)
  // Lists have one in every row: until it first opens it costs nothing.
  return corner && <MenuAt point={point} corner={corner} {...props} />
}

function MenuAt({ point, corner, onClose, className, children }: PointerMenuProps & { corner: Point }) {
  const place = usePointerPlace(corner)
  const before = useRef<Element>(null)
  useLayoutEffect(() => {
    if (point) before.current = document.activeElement
  }, [point])
  return (
    <DropdownMenu open={point !== null} onOpenChange={open => !open && onClose()}>
      {createPortal(
        <DropdownMenuTrigger asChild>
          <span
            aria-hidden
            tabIndex={-1}
            className="pointer-events-none fixed size-0 outline-none"
            style={{ left: corner.x, top: corner.y }}
            // Closing gives the focus to the trigger, which hands it on to where it was, or leaves it
            // where the chosen entry has put it.
            onFocus={({ relatedTarget: left }) => {
              const next = left && !left.closest('[role=menu]') ? left : before.current
              if (next instanceof HTMLElement) next.focus({ preventScroll: true })
            }}
          />
        </DropdownMenuTrigger>,
        document.body,
      )}
      <DropdownMenuContent
        {...place}
        className={cn('max-h-[calc(100dvh-16px)]', className)}
        // Near the window's corner the menu lies under the pointer: letting the button go there chooses nothing.
        onPointerUpCapture={event => {
          if (Math.hypot(event.clientX - corner.x, event.clientY - corner.y) < STILL) event.stopPropagation()
        }}
      >
        {children}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
