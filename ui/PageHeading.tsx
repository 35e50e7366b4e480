import { LoaderCircle } from 'lucide-react'
import type { ReactNode } from 'react'
import { cn } from '@/core/cn'

interface PageHeadingProps {
  icon?: ReactNode
  /** How many the page lists. */
  count?: number
  isLoading?: boolean
  /** A line of small print below. */
  note?: ReactNode
  className?: string
  children: ReactNode
}

/** What a page is called, at the left of its head. */
export function PageHeading({ icon, count, isLoading, note, className, children }: PageHeadingProps) {
  return (
    <div className={cn('flex min-w-0 items-center gap-3', className)}>
      {icon && (
        <span className="flex size-9 shrink-0 items-center justify-center rounded-lg bg-accent text-link [&_svg]:size-5">
          {icon}
        </span>
      )}
      <div className="min-w-0">
        <h1 className="flex items-center gap-2 text-title font-semibold tracking-tight">
          <span className="truncate">{children}</span>
          {count !== undefined && (
            <span className="rounded-full bg-secondary px-2 text-xs/5 font-medium tracking-normal tabular-nums">
              {count.toLocaleString('en-US')}
            </span>
          )}
          {isLoading && (
            <LoaderCircle
              aria-label="Loading"
              className="size-4 animate-[late_150ms_200ms_backwards,spin_1s_linear_infinite] text-muted-foreground"
            />
          )}
        </h1>
        {note && <p className="text-xs text-muted-foreground tabular-nums">{note}</p>}
      </div>
    </div>
  )
}
