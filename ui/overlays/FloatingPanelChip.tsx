import { Maximize2, X } from 'lucide-react'
import { type ComponentType, type PointerEvent, type Ref, useRef } from 'react'
import { cn } from '@/core/cn'
import { draggedChip, windowSize } from './panelRect'

export const translucentClass =
  'bg-popover/90 text-popover-foreground ring-1 ring-foreground/10 backdrop-blur-xl'

export interface Place {
  x: number
  y: number
}

interface ChipProps {
  title: string
  icon?: ComponentType<{ className?: string }>
  /** None while it stands in the dock. */
  place: Place | null
  onMove(place: Place): void
  onRestore(): void
  onClose(): void
  ref: Ref<HTMLButtonElement>
}

/** What remains of a minimised panel; it can be dragged out of the dock. */
export function FloatingPanelChip({ title, icon: Icon, place, onMove, onRestore, onClose, ref }: ChipProps) {
  const wasDragged = useRef(false)

  function follow(press: PointerEvent<HTMLElement>) {
    if (press.button !== 0) return
    wasDragged.current = false
    const start = press.currentTarget.getBoundingClientRect()
    const followed = new AbortController()
    const options = { signal: followed.signal }
    const move = (event: globalThis.PointerEvent) => {
      const travel = [event.clientX - press.clientX, event.clientY - press.clientY] as const
      if (!wasDragged.current && Math.hypot(...travel) < 4) return
      wasDragged.current = true
      onMove(draggedChip(start, travel, windowSize()))
    }
    const end = () => {
      followed.abort()
      // The click that ends the drag comes first; where none comes, the next one counts.
      setTimeout(() => {
        wasDragged.current = false
      })
    }
    window.addEventListener('pointermove', move, options)
    window.addEventListener('pointerup', end, options)
    window.addEventListener('pointercancel', end, options)
  }

  const unlessDragged = (action: () => void) => () => {
    if (!wasDragged.current) action()
    wasDragged.current = false
  }
  const buttonClass =
    'inline-flex size-6 shrink-0 items-center justify-center rounded-md text-muted-foreground outline-none hover:bg-accent hover:text-foreground focus-visible:ring-[3px] focus-visible:ring-ring/50 [&_svg]:size-3.5'

  return (
    <div
      data-slot="floating-panel-chip"
      className={cn(
        'no-drag pointer-events-auto flex h-9 w-60 touch-none items-center gap-0.5 rounded-lg pr-1.5 shadow-pop select-none',
        translucentClass,
        place ? 'fixed' : 'animate-[pop_200ms_var(--default-transition-timing-function)] [--slide:0,16px]',
      )}
      style={place ? { left: place.x, top: place.y } : undefined}
      onPointerDown={follow}
    >
      <button
        ref={ref}
        type="button"
        title={`Restore ${title} (drag to move)`}
        onClick={unlessDragged(onRestore)}
        className="flex h-full min-w-0 flex-1 items-center gap-2 rounded-l-lg pl-3 text-left text-ui font-medium outline-none focus-visible:ring-2 focus-visible:ring-ring focus-visible:ring-inset"
      >
        {Icon && <Icon className="size-3.5 shrink-0 text-muted-foreground" />}
        <span className="truncate">{title}</span>
      </button>
      <button
        type="button"
        aria-label={`Restore ${title}`}
        title="Restore"
        onClick={unlessDragged(onRestore)}
        className={buttonClass}
      >
        <Maximize2 />
      </button>
      <button
        type="button"
        aria-label={`Close ${title}`}
        title="Close"
        onClick={unlessDragged(onClose)}
        className={buttonClass}
      >
        <X />
      </button>
    </div>
  )
}

/** Where the chips of all panels stand, the first one rightmost. */
export function panelDock(): HTMLElement {
  const existing = document.getElementById('floating-panel-dock')
  if (existing) return existing
  const element = document.createElement('div')
  element.id = 'floating-panel-dock'
  element.className =
    'no-drag pointer-events-none fixed right-3 bottom-3 z-[9999] flex flex-row-reverse items-end gap-2'
  document.body.append(element)
  return element
}
