import { useRef } from 'react'
import { keepOpenForToasts } from './Toaster'

/**
 * What lies above the page closes on a press outside, but not while something in it is changed and
 * not saved: a form says so by the attribute `data-unsaved`.
 */
export function usePressOutside<Press extends Event>(onInteractOutside?: (event: Press) => void) {
  const content = useRef<HTMLDivElement>(null)
  return {
    ref: content,
    onInteractOutside(event: Press) {
      keepOpenForToasts(event)
      if (content.current?.querySelector('[data-unsaved=true]')) event.preventDefault()
      onInteractOutside?.(event)
    },
  }
}
