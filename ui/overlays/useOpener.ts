import { type FocusEvent, useRef } from 'react'

interface FocusHandlers {
  onOpenAutoFocus?(event: Event): void
  onCloseAutoFocus?(event: Event): void
}

/** What a dialog does with the focus: closed, it gives it back to whatever opened it. */
export function useOpener({ onOpenAutoFocus, onCloseAutoFocus }: FocusHandlers) {
  const opener = useRef<readonly HTMLElement[] | null>(null)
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
      if (focused) nearest(focused)?.focus({ preventScroll: true })
    },
  }
}

/**
 * Where the user is to come back to, and all that it stands in. The entry of a menu is gone by then:
 * its button stands for it.
 */
function openerOf(focused: Element | null): readonly HTMLElement[] | null {
  const button = focused?.closest('[role=menu]')?.getAttribute('aria-labelledby')
  let element = button ? document.getElementById(button) : focused
  const path: HTMLElement[] = []
  for (; element instanceof HTMLElement && element !== document.body; element = element.parentElement) {
    path.push(element)
  }
  return path.length > 0 ? path : null
}

const TAB_STOPS = 'button:enabled, a[href], [tabindex="0"]'

/** The opener itself, or, when it went with what the dialog deleted, the next Tab stop in what is left around it. */
function nearest([opener, ...around]: readonly HTMLElement[]): HTMLElement | null | undefined {
  if (opener!.isConnected) return opener
  const left = around.find(element => element.isConnected)
  return left?.matches(TAB_STOPS) ? left : left?.querySelector<HTMLElement>(TAB_STOPS)
}
