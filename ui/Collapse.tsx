import type { ReactNode } from 'react'
import { cn } from '@/core/cn'

interface CollapseProps {
  open: boolean
  className?: string
  children: ReactNode
}

/** Folds what it holds away and out again. Folded, nothing in it can be reached. */
export function Collapse({ open, className, children }: CollapseProps) {
  return (
    <div
      data-slot="collapse"
      inert={!open}
      className={cn(
        'grid transition-[grid-template-rows] duration-300',
        open ? 'grid-rows-[1fr]' : 'grid-rows-[0fr]',
      )}
    >
      <div className={cn('min-h-0 overflow-hidden', className)}>{children}</div>
    </div>
  )
}
