import { MessageSquare, MessagesSquare, Phone } from 'lucide-react'
import { useNavigate } from 'react-router'
import { callContact } from '@/features/contacts/callContact'
import { conversationPath } from '@/features/contacts/conversationPath'
import { UserAvatar } from '@/features/directory/UserAvatar'
import { getCompanyCountry, toStoredDigits } from '@/features/lines/phoneNumberText'
import { useActiveCallsStore } from '@/features/softphone/activeCallsStore'
import { Button } from '@/ui/controls/Button'
import type { CalendarEvent } from '../calendarRecords'

/** Whom the event is about, and the ways to reach them. */
export function EventContact({ contact }: { contact: NonNullable<CalendarEvent['contact']> }) {
  const { uuid, name, initials } = contact
  const phone = toStoredDigits(contact.phone, getCompanyCountry())
  const navigate = useNavigate()
  const canCall = useActiveCallsStore(s => s.isConnected) && phone !== ''

  async function write() {
    const path = await conversationPath(phone, { phone })
    if (path) void navigate(path)
  }

  return (
    <div className="rounded-lg ring-1 ring-border">
      <div className="flex items-center gap-2.5 px-3 py-2.5">
        <UserAvatar name={name} initials={initials} colorSeed={uuid} size="lg" />
        <div className="min-w-0">
          <div className="truncate font-medium">{name}</div>
          <div className="text-xs text-muted-foreground tabular-nums">{contact.phone}</div>
        </div>
      </div>
      <div className="grid grid-cols-3 gap-2 px-3 pb-3">
        <Button
          size="sm"
          disabled={!canCall}
          onClick={() => void callContact({ phone })}
          className="h-7 bg-live/12 text-ui text-live hover:bg-live/20"
        >
          <Phone />
          Call
        </Button>
        <Button size="sm" variant="secondary" disabled={!phone} onClick={write} className="h-7 text-ui">
          <MessageSquare />
          SMS
        </Button>
        <Button size="sm" variant="secondary" onClick={() => void navigate('/chats')} className="h-7 text-ui">
          <MessagesSquare />
          Chat
        </Button>
      </div>
    </div>
  )
}
