import { type FocusEvent, useRef } from 'react'

interface FocusHandlers {
  onOpenAutoFocus?(event: Event): void
  onCloseAutoFocus?(event: Event): void
}

/** What a dialog does with the focus: closed, it gives it back to whatever opened it. */
export function useOpener({ onOpenAutoFocus, onCloseAutoFocus }: FocusHandlers) {
  const opener = useRef<HTMLElement>(null)
  return {
    onOpenAutoFocus(event: Event) {
      opener.current = openerOf(document.activeElement)
      onOpenAutoFocus?.(event)
    },
    // A field with `autoFocus` takes the focus first, and then the dialog hears nothing of its opening.
    onFocus({ relatedTarget }: FocusEvent) {
      opener.current ??= openerOf(relatedTarget)
    },
    onCloseAutoFocus(event: Event) {
      const focused = opener.current
      opener.current = null
      onCloseAutoFocus?.(event)
      // What the dialog led to may have taken the focus already.
      if (event.defaultPrevented || document.activeElement !== document.body) return
      event.preventDefault()
      focused?.focus({ preventScroll: true })
    },
  }
}

/** Where the user is to come back to. The entry of a menu is gone by then: its button stands for it. */
function openerOf(focused: Element | null): HTMLElement | null {
  const button = focused?.closest('[role=menu]')?.getAttribute('aria-labelledby')
  const opener = button ? document.getElementById(button) : focused
  return opener instanceof HTMLElement ? opener : null
}
