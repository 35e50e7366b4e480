import { useState } from 'react'
import type { ConversationItem } from '@/features/history/historyRecords'
import { usePhoneStore } from '@/features/lines/ownLinesStore'
import { toApiPeerNumber } from '@/features/lines/phoneNumberText'
import { useContactViewStore } from '../contactPanelStore'
import type { Contact } from '../contactRecords'
import { ContactForm } from '../form/ContactForm'
import { NotesSection } from '../form/NotesSection'
import { contactOwnLine } from '../lineChoice'
import { ContactActivity } from './ContactActivity'
import { ContactDetailHeader } from './ContactDetailHeader'
import { SmsComposer } from './SmsComposer'
import { useComposerLine } from './useComposerLine'

interface ContactViewDetailedProps {
  contact: Contact
  onClose(): void
  onMessage(phone: string): void
}

/** All about one contact: who it is, what was said and written, and the way to write more. */
export function ContactViewDetailed(props: ContactViewDetailedProps) {
  // Nothing of one contact stays on screen for the next.
  return <Detail key={props.contact.id} {...props} />
}

function Detail({ contact, onClose, onMessage }: ContactViewDetailedProps) {
  const lines = usePhoneStore(s => s.phoneNumbers)
  const fixedLine = contactOwnLine(contact, lines)
  const [ownNumber, setOwnNumber] = useComposerLine(contact, fixedLine)
  const [sentItems, setSentItems] = useState<ConversationItem[]>([])

  return (
    <div className="@container flex min-h-0 flex-1 flex-col">
      <ContactDetailHeader contact={contact} onClose={onClose} />
      <div className="flex min-h-0 flex-1 @max-[880px]:flex-col @max-[880px]:overflow-y-auto">
        <div className="flex w-[340px] shrink-0 flex-col border-r border-border @max-[880px]:w-full @max-[880px]:border-r-0 @max-[880px]:border-b">
          <ContactForm
            contact={contact}
            width="full"
            showNotes={false}
            onMessage={onMessage}
            onContactDeleted={onClose}
            onContactUpdated={useContactViewStore.getState().setContact}
          />
        </div>
        <div className="flex min-w-0 flex-1 flex-col bg-background @max-[880px]:shrink-0">
          <SmsComposer
            contact={contact}
            ownerNumber={ownNumber}
            lineOptions={fixedLine ? undefined : lines}
            onLineChange={setOwnNumber}
            onSent={item => setSentItems(sent => [item, ...sent])}
          />
          <section className="min-h-0 flex-1 overflow-y-auto px-4 pb-4">
            <h3 className="mb-2 text-ui font-semibold">Activity</h3>
            <ContactActivity
              contact={contact}
              lineFilter={fixedLine ? toApiPeerNumber(fixedLine.number) : null}
              sentItems={sentItems}
            />
          </section>
        </div>
        <div className="w-[300px] shrink-0 overflow-y-auto border-l border-border p-4 @max-[880px]:w-full @max-[880px]:border-t @max-[880px]:border-l-0">
          <NotesSection contactId={contact.id} />
        </div>
      </div>
    </div>
  )
}
