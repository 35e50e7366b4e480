import { LoaderCircle } from 'lucide-react'
import type { ComponentProps } from 'react'
import { cn } from '@/core/cn'

/** In the place of what is on its way. Without a text it needs an `aria-label`. */
export function Loading({ children, className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      role="status"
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
