import { cn } from '@/core/cn'

interface CountBadgeProps {
  count: number
  /** How the number is written; else all above 9 read "9+". */
  children?: string
  className?: string
}

/** How much is unread, in red. Nothing for none. */
export function CountBadge({ count, children, className }: CountBadgeProps) {
  if (count <= 0) return null
  return (
    <span
      data-slot="count-badge"
      role="img"
      aria-label={`${count} unread`}
      title={`${count} unread`}
      className={cn(
        'inline-flex h-4 min-w-4 shrink-0 items-center justify-center rounded-full bg-badge px-1 text-[10px] leading-none font-semibold text-white tabular-nums',
        className,
      )}
    >
      {children ?? (count > 9 ? '9+' : count)}
    </span>
  )
}
