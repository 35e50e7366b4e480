import type { ComponentProps } from 'react'
import { cn } from '@/core/cn'

/** What a text field and a text area share. */
export const fieldClass = cn(
  'w-full min-w-0 rounded-md border border-input bg-field-fill px-3 text-field outline-none transition-[color,border-color,box-shadow]',
  'selection:bg-primary selection:text-primary-foreground placeholder:text-muted-foreground',
  'focus-visible:border-ring focus-visible:ring-[3px] focus-visible:ring-ring/50',
  'aria-invalid:border-destructive aria-invalid:ring-destructive/30',
  'disabled:pointer-events-none disabled:cursor-not-allowed disabled:opacity-50',
)

/** For a box around a bare field: it shows the focus in the field's place. */
export const fieldFrameClass =
  'transition-shadow forced-colors:outline has-[:is(input,textarea,[contenteditable]):focus-visible]:ring-[3px] has-[:is(input,textarea,[contenteditable]):focus-visible]:ring-ring/50!'

export function Input({ className, ...props }: ComponentProps<'input'>) {
  return (
    <input
      data-slot="input"
      className={cn(
        fieldClass,
        'h-9 py-1 file:inline-flex file:h-7 file:border-0 file:bg-transparent file:text-sm file:font-medium file:text-foreground',
        className,
      )}
      {...props}
    />
  )
}
