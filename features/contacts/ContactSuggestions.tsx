import { LoaderCircle } from 'lucide-react'
import type { useSuggestions } from '@/ui/lists/useSuggestions'
import { PopoverContent } from '@/ui/overlays/Popover'
import { ContactAvatar } from './ContactAvatar'
import type { Contact } from './contactRecords'

interface ContactSuggestionsProps {
  list: ReturnType<typeof useSuggestions<Contact>>
  contacts: readonly Contact[]
  /** What a contact is chosen for: an address or a number. */
  detailOf(contact: Contact): string
  isSearching: boolean
  /** Said when nobody is found. */
  emptyText: string | undefined
}

/** The contacts that a field offers below itself, in a popover anchored to it. */
export function ContactSuggestions(props: ContactSuggestionsProps) {
  const { list, contacts, detailOf, isSearching, emptyText } = props
  return (
    <PopoverContent
      {...list.listProps}
      align="start"
      className="max-h-56 w-(--radix-popover-trigger-width) min-w-60 overflow-y-auto p-1"
      // The field keeps the focus, and closes the list by leaving it.
      onOpenAutoFocus={event => event.preventDefault()}
      onCloseAutoFocus={event => event.preventDefault()}
      onInteractOutside={event => event.preventDefault()}
    >
      {contacts.map((contact, index) => (
        <div
          key={contact.id}
          {...list.optionProps(index)}
          className="flex w-full cursor-default items-center gap-2.5 rounded px-2 py-1 hover:bg-accent aria-selected:bg-accent"
        >
          <ContactAvatar contact={contact} size="xs" />
          <span className="min-w-0 flex-1">
            <span className="block truncate font-medium">{contact.name}</span>
            <span className="block truncate text-xs text-muted-foreground">{detailOf(contact)}</span>
          </span>
        </div>
      ))}
      {contacts.length === 0 && (
        <div className="flex items-center gap-2 px-2 py-1.5 text-muted-foreground">
          {isSearching && <LoaderCircle className="size-3.5 animate-spin" />}
          {isSearching ? 'Searching contacts…' : emptyText}
        </div>
      )}
    </PopoverContent>
  )
}
