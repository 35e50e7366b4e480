import type { ComponentProps, SyntheticEvent } from 'react'
import { cn } from '@/core/cn'

/** Controls side by side. Where they have no room, the wheel and the Tab key bring the others into sight. */
export function ScrollRow({ className, ...props }: ComponentProps<'div'>) {
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: scrolls and does nothing else
    <div
      data-slot="scroll-row"
      onWheel={event => {
        if (isInside(event) && event.deltaX === 0) event.currentTarget.scrollLeft += event.deltaY
      }}
      // Browsers leave alone what is half in sight. A click must not move its button away.
      onFocus={event => {
        const { target } = event
        if (isInside(event) && target.matches(':focus-visible')) {
          target.scrollIntoView({ block: 'nearest', inline: 'nearest' })
        }
      }}
      className={cn(
        'flex min-w-0 items-center overflow-x-auto scroll-px-3 [scrollbar-width:none]',
        className,
      )}
      {...props}
    />
  )
}

/** React hands up events of menus too, which lie elsewhere on the page. */
function isInside({ currentTarget, target }: SyntheticEvent): boolean {
  return currentTarget.contains(target as Node)
}
