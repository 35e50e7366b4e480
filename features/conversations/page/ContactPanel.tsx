import { useState } from 'react'
import { type ApiContact, type Contact, mapApiContactToContact } from '@/features/contacts/contactRecords'
import { useContactsStore } from '@/features/contacts/contactsStore'
import { ContactForm } from '@/features/contacts/form/ContactForm'
import { usePhoneStore } from '@/features/lines/ownLinesStore'

interface ContactPanelProps {
  peerNumber?: string
  ownerNumber?: string
  /** The number stays without a contact. */
  onCancel?(): void
}

/** Who is at the other end of a conversation, or the form to note it down. */
export function ContactPanel({ peerNumber = '', ownerNumber = '', onCancel }: ContactPanelProps) {
  const contact = useContactsStore(s => s.findContact(ownerNumber, peerNumber))
  const numbers = { peerNumber, ownerNumber }
  return contact ? (
    <KnownContact key={contact.id} contact={contact} {...numbers} />
  ) : (
    <UnknownContact key={`${ownerNumber} ${peerNumber}`} onCancel={onCancel} {...numbers} />
  )
}

interface KnownContactProps {
  contact: ApiContact
  peerNumber: string
  ownerNumber: string
}

function KnownContact({ contact, peerNumber, ownerNumber }: KnownContactProps) {
  /** What was just saved, until the address book has it too. */
  const [saved, setSaved] = useState<{ over: ApiContact; contact: Contact } | null>(null)
  const shown = saved?.over === contact ? saved.contact : mapApiContactToContact(contact)
  return (
    <ContactForm
      width="full"
      contact={{ ...shown, phone: shown.phone || peerNumber }}
      callFromNumber={ownerNumber}
      onContactUpdated={updated => setSaved({ over: contact, contact: updated })}
    />
  )
}

function UnknownContact({ peerNumber, ownerNumber, onCancel }: ContactPanelProps) {
  const lineId = usePhoneStore(s => s.phoneNumbers.find(({ number }) => number === ownerNumber)?.id)
  const [isCancelled, setCancelled] = useState(false)
  return (
    <ContactForm
      width="full"
      mode={peerNumber && !isCancelled ? 'create' : 'view'}
      defaultPhone={peerNumber}
      defaultUserNumberId={lineId}
      onClose={() => {
        setCancelled(true)
        onCancel?.()
      }}
    />
  )
}
