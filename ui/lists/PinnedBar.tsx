import { Pin } from 'lucide-react'
import type { ReactNode } from 'react'
import { cn } from '@/core/cn'

interface PinnedBarProps {
  title: string
  /** Which of the pins is shown. */
  index: number
  count: number
  onClick(): void
  /** What the shown pin says, in one line. */
  children: ReactNode
  /** The button that shows all pins. */
  action: ReactNode
  className?: string
}

/** So many pins have a tick of their own. */
const TICKS = 4

/** One of the things pinned in a history, above it. */
export function PinnedBar({ title, index, count, onClick, children, action, className }: PinnedBarProps) {
  return (
    <div
      className={cn(
        'flex h-12 shrink-0 items-center gap-3 rounded-xl bg-card pr-2 pl-3 shadow-card ring-1 ring-border forced-colors:outline',
        className,
      )}
    >
      <Pin className="size-4 shrink-0 rotate-45 text-link" />
      {count > 1 && (
        <span aria-hidden className="flex h-7 w-0.5 flex-col gap-0.5">
          {Array.from({ length: Math.min(count, TICKS) }, (_, place) => (
            <i key={place} className={cn('flex-1 rounded bg-link/30', place === index && 'bg-link')} />
          ))}
        </span>
      )}
      <button
        type="button"
        onClick={onClick}
        className="min-w-0 flex-1 rounded-md text-left outline-none focus-visible:ring-[3px] focus-visible:ring-ring/50"
      >
        <span className="block text-2xs font-medium text-link tabular-nums">
          {title}
          {count > 1 && ` ${index + 1}/${count}`}
        </span>
        {children}
      </button>
      {action}
    </div>
  )
}
