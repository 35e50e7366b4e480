import type { ComponentProps } from 'react'
import { cn } from '@/core/cn'

interface ChipProps extends ComponentProps<'button'> {
  /** The filter it stands for is on. */
  isActive?: boolean
}

/** A round filter button above a list. */
export function Chip({ isActive, className, ...props }: ChipProps) {
  return (
    <button
      type="button"
      data-slot="chip"
      aria-pressed={isActive}
      className={cn(
        'inline-flex h-7 shrink-0 items-center gap-1.5 rounded-full px-3 text-xs font-medium outline-none transition-colors',
        'focus-visible:ring-[3px] focus-visible:ring-ring/50 disabled:pointer-events-none disabled:opacity-50 [&_svg]:size-3.5',
        isActive
          ? 'bg-accent text-link'
          : 'text-muted-foreground hover:bg-foreground/4 hover:text-foreground',
        className,
      )}
      {...props}
    />
  )
}
