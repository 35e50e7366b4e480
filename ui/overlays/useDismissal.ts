import { type RefObject, useEffect, useEffectEvent } from 'react'

/** What opens above a panel belongs to it; toasts belong to nobody. */
const LAYERS_ABOVE =
  '[data-radix-popper-content-wrapper], [data-slot=dialog-overlay], [data-slot=dialog-content], [data-sonner-toaster]'

interface Dismissal {
  /** A press on these does not count as one outside. */
  inside: readonly RefObject<Element | null>[]
  onEscape(): void
  onPressOutside(): void
}

/** Tells a panel that lies over the page, while it is in front, of Escape and of a press beside it. */
export function useDismissal(isInFront: boolean, { inside, onEscape, onPressOutside }: Dismissal): void {
  const pressKey = useEffectEvent((event: KeyboardEvent) => {
    // A menu or dialog above takes its own Escape.
    if (event.key === 'Escape' && !event.defaultPrevented) onEscape()
  })
  const press = useEffectEvent(({ target }: PointerEvent) => {
    if (!(target instanceof Element)) return
    if (!target.closest(LAYERS_ABOVE) && !inside.some(element => element.current?.contains(target))) {
      onPressOutside()
    }
  })
  useEffect(() => {
    if (!isInFront) return
    const onKey = (event: KeyboardEvent) => pressKey(event)
    const onPress = (event: PointerEvent) => press(event)
    document.addEventListener('keydown', onKey)
    // The press that opened the panel is still on its way.
    const timer = setTimeout(() => document.addEventListener('pointerdown', onPress))
    return () => {
      clearTimeout(timer)
      document.removeEventListener('keydown', onKey)
      document.removeEventListener('pointerdown', onPress)
    }
  }, [isInFront])
}
