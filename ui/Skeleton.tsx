import type { ComponentProps } from 'react'
import { cn } from '@/core/cn'

/** The grey shape of something to come; its caller gives it a size. */
export function Skeleton({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="skeleton"
      aria-hidden
      className={cn('animate-pulse rounded bg-foreground/8', className)}
      {...props}
    />
  )
}
