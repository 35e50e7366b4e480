import { ArrowRight } from 'lucide-react'
import { usePhoneStore } from '@/features/lines/ownLinesStore'
import { Button } from '@/ui/controls/Button'
import { ContactAvatar } from '../ContactAvatar'
import type { Contact } from '../contactRecords'
import { contactOwnLine } from '../lineChoice'
import { SmsComposer } from './SmsComposer'
import { useComposerLine } from './useComposerLine'

interface ContactQuickMessageProps {
  contact: Contact
  onSent(): void
  onOpenConversation(): void
}

/** Writes to a contact without leaving the list. */
export function ContactQuickMessage({ contact, onSent, onOpenConversation }: ContactQuickMessageProps) {
  const lines = usePhoneStore(s => s.phoneNumbers)
  const fixedLine = contactOwnLine(contact, lines)
  const [ownNumber, setOwnNumber] = useComposerLine(contact, fixedLine)
  return (
    <>
      <header className="flex items-center gap-2 border-b border-border px-3 py-2">
        <ContactAvatar contact={contact} size="sm" />
        <span className="min-w-0 flex-1 truncate font-medium">{contact.name}</span>
        <Button variant="link" size="sm" onClick={onOpenConversation} className="h-7 px-1 text-xs">
          Open conversation
          <ArrowRight className="size-3.5" />
        </Button>
      </header>
      <SmsComposer
        bare
        contact={contact}
        ownerNumber={ownNumber}
        lineOptions={fixedLine ? undefined : lines}
        onLineChange={setOwnNumber}
        onSent={onSent}
      />
    </>
  )
}
