import { cn } from '@/core/cn'
import { ContactAvatar } from '@/features/contacts/ContactAvatar'
import type { Contact } from '@/features/contacts/contactRecords'

interface ContactSuggestionRowProps {
  contact: Contact
  /** What the contact is chosen for: an address or a number. */
  detail: string
  onPick(): void
  id?: string
  /** The one that the field's arrow keys have come to. */
  isMarked?: boolean
}

/** One entry of a list that a text field keeps open: the field never loses the focus to it. */
export function ContactSuggestionRow({ contact, detail, onPick, id, isMarked }: ContactSuggestionRowProps) {
  return (
    // biome-ignore lint/a11y/useFocusableInteractive: the field keeps the focus and names the marked one
    <div
      id={id}
      role="option"
      aria-selected={isMarked ?? false}
      onMouseDown={event => {
        event.preventDefault()
        onPick()
      }}
      className={cn(
        'flex w-full cursor-default items-center gap-2.5 rounded px-2 py-1 hover:bg-accent',
        isMarked && 'bg-accent',
      )}
    >
      <ContactAvatar contact={contact} size="xs" />
      <span className="min-w-0 flex-1">
        <span className="block truncate font-medium">{contact.name}</span>
        <span className="block truncate text-xs text-muted-foreground">{detail}</span>
      </span>
    </div>
  )
}
