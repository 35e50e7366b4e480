import type { Contact } from '../contactRecords'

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
