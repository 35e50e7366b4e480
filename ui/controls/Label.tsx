import { Label as Primitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cn } from '@/core/cn'

export function Label({ className, ...props }: ComponentProps<typeof Primitive.Root>) {
  return (
    <Primitive.Root
      data-slot="label"
      className={cn(
        'flex items-center gap-2 text-sm leading-none font-medium select-none',
        'group-data-[disabled=true]:pointer-events-none group-data-[disabled=true]:opacity-50',
        // A checkbox in a form is followed by a hidden native one.
        '[:is(.peer:disabled,.peer:disabled+input)+&]:cursor-not-allowed [:is(.peer:disabled,.peer:disabled+input)+&]:opacity-50',
        className,
      )}
      {...props}
    />
  )
}
