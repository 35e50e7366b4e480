import { type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { cn } from '@/core/cn'
import { DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from './DropdownMenu'

export interface Point {
  x: number
  y: number
}

interface Size {
  width: number
  height: number
}

interface PointerMenuProps {
  /** Where the user right-clicked, in the window; null while the menu is closed. */
  point: Point | null
  onClose(): void
  className?: string
  /** The entries of a drop-down menu. */
  children: ReactNode
}

/** Pixels between the menu and the window's edges. */
const EDGE = 8

/** A drop-down menu that opens at the pointer, or as near to it as the window has room. */
export function PointerMenu({ point, onClose, className, children }: PointerMenuProps) {
  const [corner, setCorner] = useState(point)
  if (point && point !== corner) setCorner(point)
  const [size, setSize] = useState({ width: 0, height: 0 })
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
        ref={menu => {
          if (menu) setSize(sizeOf(menu, size))
        }}
        align="start"
        avoidCollisions={false}
        alignOffset={shift(corner.x, size.width, window.innerWidth)}
        sideOffset={shift(corner.y, size.height, window.innerHeight)}
        className={cn('max-h-[calc(100dvh-16px)]', className)}
      >
        {children}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}

function sizeOf({ offsetWidth: width, offsetHeight: height }: HTMLElement, before: Size): Size {
  return width === before.width && height === before.height ? before : { width, height }
}

/** How far from the pointer the menu has to begin to stay inside. */
function shift(pointer: number, length: number, room: number): number {
  return Math.max(EDGE, Math.min(pointer, room - EDGE - length)) - pointer
}
