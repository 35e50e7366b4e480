import { LoaderCircle } from 'lucide-react'
import type { ComponentProps } from 'react'
import { cn } from '@/core/cn'

/** In the place of what is on its way. */
export function Loading({ children, className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      role="status"
      aria-label={children ? undefined : 'Loading'}
      className={cn(
        'flex animate-late items-center justify-center gap-2 py-6 text-muted-foreground',
        className,
      )}
      {...props}
    >
      <LoaderCircle className="size-4 animate-spin" />
      {children}
    </div>
  )
}
