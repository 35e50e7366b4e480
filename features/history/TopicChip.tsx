import type { ComponentProps } from 'react'
import { cn } from '@/core/cn'

/** One of the things a call was about. */
export function TopicChip({ className, ...props }: ComponentProps<'span'>) {
  return (
    <span
      className={cn(
        'inline-flex h-5 items-center rounded-full px-2 text-2xs text-muted-foreground ring-1 ring-border ring-inset dark:ring-foreground/14',
        className,
      )}
      {...props}
    />
  )
}
