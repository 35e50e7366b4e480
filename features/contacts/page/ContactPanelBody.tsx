import { useContactViewStore } from '../contactPanelStore'
import { useContactsStore } from '../contactsStore'
import { ContactForm } from '../form/ContactForm'
import { ContactViewDetailed } from './ContactViewDetailed'

/** What the contact panel holds: one contact, or the form of a new one. */
export default function ContactPanelBody({ onMessage }: { onMessage(phone: string): void }) {
  const { contact, defaultPhone, defaultUserNumberId } = useContactViewStore()
  const { close, openById } = useContactViewStore.getState()
  if (contact) return <ContactViewDetailed contact={contact} onClose={close} onMessage={onMessage} />
  return (
    <ContactForm
      mode="create"
      width="full"
      defaultPhone={defaultPhone}
      defaultUserNumberId={defaultUserNumberId}
      onClose={close}
      onContactCreated={({ id }) => {
        void useContactsStore.getState().fetchContacts()
        void openById(id)
      }}
    />
  )
}
