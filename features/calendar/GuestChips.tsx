import { X } from 'lucide-react'
import { type KeyboardEvent, useRef, useState } from 'react'
import { isValidEmailAddress } from '@/core/text/text'
import type { Contact } from '@/features/contacts/contactRecords'
import { ContactSearchField } from './ContactSearchField'

interface GuestChipsProps {
  /** E-mail addresses. */
  guests: readonly string[]
  onAdd(address: string): void
  onRemove(address: string): void
}

/** Who is invited: typed addresses and those of contacts. */
export function GuestChips({ guests, onAdd, onRemove }: GuestChipsProps) {
  const field = useRef<HTMLInputElement>(null)
  const [text, setText] = useState('')
  const isGuest = (address: string) => guests.some(guest => guest.toLowerCase() === address.toLowerCase())

  function add(address: string) {
    onAdd(address)
    setText('')
  }

  /** What is no address stands for the contact it finds; leaving the field chooses nobody. */
  function commit(found?: Contact) {
    const typed = text.trim().replace(/,$/, '')
    if (isValidEmailAddress(typed) && !isGuest(typed)) add(typed)
    else if (found) add(found.email)
    else setText('')
  }

  function pressKey(event: KeyboardEvent, [first]: readonly Contact[], isSearching: boolean) {
    const commits = ['Enter', ','].includes(event.key) || (event.key === 'Tab' && text.trim() !== '')
    if (commits) {
      event.preventDefault()
      // Whom the text stands for is not known yet.
      const isOpenQuestion = isSearching && !first && !isValidEmailAddress(text.trim())
      if (!isOpenQuestion) commit(first)
    } else if (event.key === 'Backspace' && text === '') {
      const last = guests.at(-1)
      if (last !== undefined) onRemove(last)
    }
  }

  return (
    <ContactSearchField
      ref={field}
      label="Guests"
      placeholder={guests.length === 0 ? 'Search contacts or type an email…' : ''}
      value={text}
      onChange={setText}
      fits={({ email }) => email !== '' && !isGuest(email)}
      detailOf={({ email }) => email}
      onPick={({ email }) => add(email)}
      onKeyDown={pressKey}
      onLeave={() => commit()}
    >
      {guests.map(guest => (
        <span
          key={guest}
          className="inline-flex h-6 max-w-full items-center gap-0.5 rounded-full bg-accent pr-0.5 pl-2.5 text-xs font-medium"
        >
          <span className="truncate">{guest}</span>
          <button
            type="button"
            aria-label={`Remove ${guest}`}
            onClick={() => {
              onRemove(guest)
              field.current?.focus()
            }}
            className="flex size-5 shrink-0 items-center justify-center rounded-full text-muted-foreground outline-none hover:text-foreground focus-visible:ring-[3px] focus-visible:ring-ring/50"
          >
            <X className="size-3" />
          </button>
        </span>
      ))}
    </ContactSearchField>
  )
}
