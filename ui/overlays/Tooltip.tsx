import { Tooltip as Primitive } from 'radix-ui'
import { type ComponentProps, createContext, useContext } from 'react'
import { cn } from '@/core/cn'

const Grouped = createContext(false)

/** Groups tooltips: once one has shown, its neighbours show without a wait. */
export function TooltipProvider(props: ComponentProps<typeof Primitive.Provider>) {
  return (
    <Grouped value={true}>
      <Primitive.Provider {...props} />
    </Grouped>
  )
}

export function Tooltip(props: ComponentProps<typeof Primitive.Root>) {
  const tooltip = <Primitive.Root {...props} />
  return useContext(Grouped) ? tooltip : <Primitive.Provider>{tooltip}</Primitive.Provider>
}

export const TooltipTrigger = Primitive.Trigger

export function TooltipContent({
  sideOffset = 0,
  className,
  children,
  ...props
}: ComponentProps<typeof Primitive.Content>) {
  return (
    <Primitive.Portal>
      <Primitive.Content
        data-slot="tooltip-content"
        sideOffset={sideOffset}
        className={cn(
          'no-drag pop-motion z-60 w-fit rounded-md bg-foreground px-3 py-1.5 text-xs text-balance text-background',
          className,
        )}
        {...props}
      >
        {children}
        <Primitive.Arrow asChild>
          <span className="block size-2.5 -translate-y-[7px] rotate-45 rounded-[2px] bg-foreground" />
        </Primitive.Arrow>
      </Primitive.Content>
    </Primitive.Portal>
  )
}

/** A tooltip that shows more than a word: a small card that the pointer may enter. */
export function TooltipCard({ className, ...props }: ComponentProps<typeof Primitive.Content>) {
  return (
    <Primitive.Portal>
      <Primitive.Content
        data-slot="tooltip-card"
        sideOffset={8}
        className={cn(
          'no-drag pop-motion z-60 w-56 rounded-md border border-border bg-popover p-3 text-ui text-popover-foreground shadow-pop',
          className,
        )}
        {...props}
      />
    </Primitive.Portal>
  )
}
