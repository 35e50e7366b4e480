import { keepOpenForEditors } from '@/ui/controls/useInlineEditor'

/**
 * What Escape does to a dialog around a contact form. Nothing of a new contact is saved yet: once
 * something is typed, only the form's own buttons close it.
 */
export function keepBegunContact(event: KeyboardEvent): void {
  keepOpenForEditors(event)
  if (document.querySelector('[data-slot=dialog-content] form[data-unsaved=true]')) event.preventDefault()
}
