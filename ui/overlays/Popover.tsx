import { Popover as Primitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cn } from '@/core/cn'
import { usePressOutside } from './usePressOutside'

export const Popover = Primitive.Root
export const PopoverTrigger = Primitive.Trigger
export const PopoverAnchor = Primitive.Anchor

/**
 * As wide as its trigger: `w-(--radix-popover-trigger-width)`.
 * As high as there is room: `max-h-(--radix-popover-content-available-height)`.
 * Without a `data-slot`, on purpose: a calendar would give up its own background in one that has it.
 */
export function PopoverContent({
  align = 'center',
  sideOffset = 4,
  className,
  onInteractOutside,
  onWheel,
  ...props
}: ComponentProps<typeof Primitive.Content>) {
  const pressOutside = usePressOutside(onInteractOutside)
  return (
    <Primitive.Portal>
      <Primitive.Content
        align={align}
        sideOffset={sideOffset}
        className={cn(
          'no-drag pop-motion z-60 w-72 rounded-md border border-border bg-popover p-4 text-ui text-popover-foreground shadow-pop outline-none',
          className,
        )}
        {...pressOutside}
        // An open dialog stops the wheel everywhere but in itself; a list in a popover above it must scroll.
        onWheel={event => {
          event.stopPropagation()
          onWheel?.(event)
        }}
        {...props}
      />
    </Primitive.Portal>
  )
}
