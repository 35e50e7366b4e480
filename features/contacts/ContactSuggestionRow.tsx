import type { ComponentProps } from 'react'
import { ContactAvatar } from './ContactAvatar'
import type { Contact } from './contactRecords'

interface ContactSuggestionRowProps extends ComponentProps<'div'> {
  contact: Contact
  /** What the contact is chosen for: an address or a number. */
  detail: string
}

/** One entry of a field's list of suggestions; the field's own props for it come along. */
export function ContactSuggestionRow({ contact, detail, ...option }: ContactSuggestionRowProps) {
  return (
    <div
      {...option}
      className="flex w-full cursor-default items-center gap-2.5 rounded px-2 py-1 hover:bg-accent aria-selected:bg-accent"
    >
      <ContactAvatar contact={contact} size="xs" />
      <span className="min-w-0 flex-1">
        <span className="block truncate font-medium">{contact.name}</span>
        <span className="block truncate text-xs text-muted-foreground">{detail}</span>
      </span>
    </div>
  )
}
