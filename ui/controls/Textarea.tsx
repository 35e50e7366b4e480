import type { ComponentProps } from 'react'
import { cn } from '@/core/cn'
import { fieldClass } from './Input'

/** Grows with its text; cap it with a `max-h-*` class. */
export function Textarea({ className, ...props }: ComponentProps<'textarea'>) {
  return (
    <textarea
      data-slot="textarea"
      dir="auto"
      className={cn(fieldClass, 'field-sizing-content flex min-h-16 py-2', className)}
      {...props}
    />
  )
}
