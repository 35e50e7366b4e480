import { Switch as Primitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cn } from '@/core/cn'

export function Switch({ className, ...props }: ComponentProps<typeof Primitive.Root>) {
  return (
    <Primitive.Root
      data-slot="switch"
      className={cn(
        'peer inline-flex h-5 w-8.5 shrink-0 items-center rounded-full bg-input p-0.5 outline-none transition-colors',
        'data-[state=checked]:bg-primary focus-visible:ring-[3px] focus-visible:ring-ring/50',
        'disabled:cursor-not-allowed disabled:opacity-50',
        className,
      )}
      {...props}
    >
      <Primitive.Thumb
        data-slot="switch-thumb"
        className="pointer-events-none size-4 rounded-full bg-white shadow-sm transition-transform data-[state=checked]:translate-x-3.5"
      />
    </Primitive.Root>
  )
}
