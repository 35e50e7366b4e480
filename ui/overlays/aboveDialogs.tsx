import { useEffect } from 'react'
import { cn } from '@/core/cn'

/** For a part of the page that lies above dialogs: also screen readers and the keyboard find it there. */
export const aboveDialogs = {
  'data-above-dialogs': true,
  'data-radix-aria-hidden-exclude': true,
  'aria-keyshortcuts': 'F6',
}

/** Says how the keyboard gets there from an open dialog. Without one the Tab key does. */
export function WayKey({ className }: { className?: string }) {
  return (
    <kbd
      aria-hidden
      title="F6 leads here from an open dialog"
      className={cn(
        'hidden rounded bg-foreground/12 px-1.5 font-sans text-2xs/4 font-medium tracking-normal text-muted-foreground [body:has([data-slot$=-overlay])_&]:block',
        className,
      )}
    >
      F6
    </kbd>
  )
}

export function isAboveDialogs(target: EventTarget | null): boolean {
  const above = '[data-sonner-toaster], [data-above-dialogs]'
  return target instanceof Element && target.closest(above) !== null
}

/** F6 leads to what lies above dialogs, and from the last of it back to where the user was. */
export function useWayAboveDialogs(): void {
  useEffect(() => {
    let cameFrom: Element | null = null
    function go(event: KeyboardEvent) {
      const parts = [...document.querySelectorAll('[data-above-dialogs]')]
      if (event.key !== 'F6' || parts.length === 0) return
      event.preventDefault()
      const current = parts.findIndex(part => part.contains(document.activeElement))
      if (current < 0) cameFrom = document.activeElement
      const next = parts[current + 1]?.querySelector('button') ?? cameFrom
      if (next instanceof HTMLElement) next.focus()
    }
    // An open dialog takes the focus back as soon as the document hears that it has left.
    const letIn = (event: FocusEvent) => {
      if (isAboveDialogs(event.type === 'focusin' ? event.target : event.relatedTarget))
        event.stopPropagation()
    }
    const { body } = document
    window.addEventListener('keydown', go)
    body.addEventListener('focusin', letIn)
    body.addEventListener('focusout', letIn)
    return () => {
      window.removeEventListener('keydown', go)
      body.removeEventListener('focusin', letIn)
      body.removeEventListener('focusout', letIn)
    }
  }, [])
}
