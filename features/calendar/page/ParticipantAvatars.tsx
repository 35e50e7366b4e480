import { Video } from 'lucide-react'
import { UserAvatar } from '@/features/directory/UserAvatar'
import type { CalendarEvent } from '../calendarRecords'

/** The first who take part, how many more there are, and where they meet. */
export function ParticipantAvatars({ event }: { event: CalendarEvent }) {
  const { participants = [], extraParticipants = 0, provider } = event
  if (participants.length === 0) return null
  return (
    <span className="flex items-center gap-1 text-2xs text-muted-foreground">
      <span className="flex shrink-0">
        {participants.slice(0, 3).map(({ initials }) => (
          <UserAvatar
            key={initials}
            initials={initials}
            colorSeed={initials}
            size="2xs"
            className="-ml-0.5 ring-2 ring-background first:ml-0"
          />
        ))}
      </span>
      {extraParticipants > 0 && `+${extraParticipants}`}
      {provider && provider !== 'Phone' && (
        <span className="ml-auto flex min-w-0 items-center gap-1 @max-[8.5rem]:hidden">
          <Video className="size-3 shrink-0" />
          <span className="truncate">on {provider}</span>
        </span>
      )}
    </span>
  )
}
