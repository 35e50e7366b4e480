import { useEffect } from 'react'
import { useContactViewStore } from '../contactPanelStore'
import type { Contact } from '../contactRecords'
import { ContactsList } from './ContactsList'

/** The address book. The address names the open contact, so that a reload opens it again. */
export function ContactsPage() {
  useEffect(() => {
    const id = Number(location.hash.slice(1))
    if (id) void useContactViewStore.getState().openById(id)
  }, [])
  return <ContactsList onSelectContact={open} />
}

function open(contact: Contact) {
  useContactViewStore.getState().open(contact)
  history.replaceState(history.state, '', `/contacts#${contact.id}`)
}
