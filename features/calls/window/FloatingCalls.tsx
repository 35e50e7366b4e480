import { type PointerEvent, type ReactNode, useRef, useState } from 'react'
import { cn } from '@/core/cn'
import { aboveDialogs, WayKey } from '@/ui/overlays/aboveDialogs'

/** Live calls are dark in both themes. */
export const callsPanelClass =
  'dark rounded-xl bg-background text-ui text-foreground ring-1 ring-white/12 ring-inset'

interface FloatingCallsProps {
  isShown: boolean
  children: ReactNode
}

/** A panel above the page, moved by pressing on anything in it that is no button. */
export function FloatingCalls({ isShown, children }: FloatingCallsProps) {
  const [place, setPlace] = useState(() => ({ x: window.innerWidth - 420, y: 100 }))
  const held = useRef({ x: 0, y: 0 })
  if (!isShown) return null

  function press(event: PointerEvent<HTMLElement>) {
    if (event.button !== 0 || (event.target as Element).closest('button')) return
    const { left, top } = event.currentTarget.getBoundingClientRect()
    held.current = { x: event.clientX - left, y: event.clientY - top }
    event.currentTarget.setPointerCapture(event.pointerId)
  }

  function move({ currentTarget, pointerId, clientX, clientY }: PointerEvent<HTMLElement>) {
    if (!currentTarget.hasPointerCapture(pointerId)) return
    setPlace({ x: clientX - held.current.x, y: clientY - held.current.y })
  }

  // What pushes the panel to its place gives way, so that it never leaves the window.
  // Where there is room beside a dialog the call stays in hand, and nothing typed there is lost for it.
  return (
    <div className="pointer-events-none fixed inset-2 z-40 flex has-focus-visible:z-55 lg:z-55">
      <div style={{ flexBasis: Math.max(0, place.x - 8) }} />
      <div className="flex w-72 max-w-full shrink-0 flex-col">
        <div style={{ flexBasis: Math.max(0, place.y - 8) }} />
        <section
          aria-label="Live calls"
          data-floating
          {...aboveDialogs}
          onPointerDown={press}
          onPointerMove={move}
          className={cn(
            callsPanelClass,
            'no-drag pointer-events-auto relative max-h-full shrink-0 overflow-y-auto shadow-sheet select-none',
          )}
        >
          {children}
          <WayKey className="absolute top-3.5 right-3.5" />
        </section>
      </div>
    </div>
  )
}
