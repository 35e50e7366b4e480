import type { ReactNode } from 'react'
import { cn } from '@/core/cn'

interface TableScrollerProps {
  /** Names the table. */
  label: string
  className?: string
  children: ReactNode
}

/** Around a table of mere figures that may be wider than its place. */
export function TableScroller({ label, className, children }: TableScrollerProps) {
  return (
    <section
      aria-label={label}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: nothing else in it lets the keyboard scroll
      tabIndex={0}
      className={cn(
        'overflow-x-auto outline-none focus-visible:ring-2 focus-visible:ring-ring focus-visible:ring-inset',
        className,
      )}
    >
      {children}
    </section>
  )
}
