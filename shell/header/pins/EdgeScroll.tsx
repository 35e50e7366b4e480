import { ChevronDown, ChevronUp } from 'lucide-react'
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import { cn } from '@/core/cn'

const PIXELS_PER_FRAME = 6

/** A list without a scroll bar: the pointer scrolls it by resting at its upper or lower edge. */
export function EdgeScroll({ children }: { children: ReactNode }) {
  const list = useRef<HTMLDivElement>(null)
  const frame = useRef(0)
  const [canScroll, setCanScroll] = useState({ up: false, down: false })

  function look() {
    const { scrollTop = 0, scrollHeight = 0, clientHeight = 0 } = list.current ?? {}
    const up = scrollTop > 1
    const down = scrollHeight - clientHeight - scrollTop > 1
    setCanScroll(known => (known.up === up && known.down === down ? known : { up, down }))
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: it looks again at whatever the list holds now
  useLayoutEffect(() => {
    const observer = new ResizeObserver(look)
    observer.observe(list.current!)
    look()
    return () => {
      observer.disconnect()
      cancelAnimationFrame(frame.current)
    }
  }, [children])

  function scroll(direction: -1 | 1) {
    list.current?.scrollBy(0, direction * PIXELS_PER_FRAME)
    frame.current = requestAnimationFrame(() => scroll(direction))
  }
  const zone = (direction: -1 | 1) => {
    const Icon = direction < 0 ? ChevronUp : ChevronDown
    return (
      <div
        aria-hidden
        onPointerEnter={() => scroll(direction)}
        onPointerLeave={() => cancelAnimationFrame(frame.current)}
        className={cn(
          'absolute inset-x-0 z-1 hidden h-6 items-center justify-center bg-popover/90 text-muted-foreground group-hover/scroll:flex',
          direction < 0 ? 'top-0' : 'bottom-0',
        )}
      >
        <Icon className="size-3.5" />
      </div>
    )
  }
  return (
    <div className="group/scroll relative flex min-h-0 flex-col">
      {canScroll.up && zone(-1)}
      <div ref={list} onScroll={look} className="min-h-0 overflow-y-auto [scrollbar-width:none]">
        {children}
      </div>
      {canScroll.down && zone(1)}
    </div>
  )
}
