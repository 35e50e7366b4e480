import { useEffect } from 'react'
import { cn } from '@/core/cn'
import type { Contact } from '../contactRecords'
import { useContactsStore } from '../contactsStore'
import { ContactCard } from './ContactCard'
import { NewContactForm } from './NewContactForm'

export interface ContactFormProps {
  contact?: Contact | null
  /** Everything but "create" shows the contact, each field a click away from its editor. */
  mode?: 'view' | 'edit' | 'create'
  /** For a new contact. */
  defaultPhone?: string
  defaultUserNumberId?: number
  showNotes?: boolean
  /** The own number to call from; without it the line is chosen for each call. */
  callFromNumber?: string
  /** Cancelled, or deleted. */
  onClose?(): void
  onContactCreated?(contact: Contact): void
  onContactUpdated?(contact: Contact): void
  onContactDeleted?(): void
  onMessage?(phone: string): void
  width?: 'form' | 'full'
}

/** The one place where contacts are made and changed. */
export function ContactForm({ contact, mode = 'view', width = 'form', ...props }: ContactFormProps) {
  useEffect(() => void useContactsStore.getState().fetchTags(), [])
  return (
    <div className={cn('flex h-full min-h-0 w-full flex-col', width === 'form' && 'max-w-[400px]')}>
      {mode === 'create' ? (
        <NewContactForm key={`${props.defaultPhone} ${props.defaultUserNumberId}`} {...props} />
      ) : contact ? (
        <ContactCard key={contact.id} contact={contact} {...props} />
      ) : (
        <p className="m-auto p-6 text-center text-muted-foreground">Select a contact to view details</p>
      )}
    </div>
  )
}
