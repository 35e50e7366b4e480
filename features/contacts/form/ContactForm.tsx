import { UserRound } from 'lucide-react'
import { useEffect } from 'react'
import { cn } from '@/core/cn'
import { EmptyState } from '@/ui/EmptyState'
import { useContactsStore } from '../contactsStore'
import { ContactCard } from './ContactCard'
import type { ContactFormProps } from './contactFormProps'
import { NewContactForm } from './NewContactForm'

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
        <EmptyState icon={<UserRound />} title="Select a contact to view details" />
      )}
    </div>
  )
}
