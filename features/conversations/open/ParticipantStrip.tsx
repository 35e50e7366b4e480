import { Check } from 'lucide-react'
import { cn } from '@/core/cn'
import { userDisplayName } from '@/core/text/text'
import { CompanyUserAvatar } from '@/features/directory/UserAvatar'
import { useUsersStore } from '@/features/directory/usersStore'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '@/ui/overlays/DropdownMenu'

interface ParticipantStripProps {
  uuids: readonly string[]
  /** Whose items alone are shown. */
  chosen: string | null
  onChoose(uuid: string | null): void
}

const AVATARS = 4

/** The colleagues of a conversation, when there are several: each one filters the history. */
export function ParticipantStrip({ uuids, chosen, onChoose }: ParticipantStripProps) {
  const usersByUuid = useUsersStore(s => s.usersByUuid)
  const users = uuids.flatMap(uuid => usersByUuid[uuid] ?? [])
  if (users.length < 2) return null
  const others = users.slice(AVATARS)
  const toggle = (uuid: string) => onChoose(uuid === chosen ? null : uuid)
  return (
    <div className="flex shrink-0 items-center gap-1">
      {users.slice(0, AVATARS).map(user => (
        <button
          key={user.uuid}
          type="button"
          aria-label={userDisplayName(user)}
          aria-pressed={user.uuid === chosen}
          onClick={() => toggle(user.uuid)}
          className="flex rounded-full outline-none focus-visible:ring-[3px] focus-visible:ring-ring/50 aria-pressed:ring-2 aria-pressed:ring-primary aria-pressed:ring-offset-2 aria-pressed:ring-offset-background"
        >
          <CompanyUserAvatar user={user} size="xs" withPresence withTooltip tooltipSide="bottom" />
        </button>
      ))}
      {others.length > 0 && (
        <DropdownMenu>
          <DropdownMenuTrigger
            aria-label={`Show ${others.length} more participants`}
            className={cn(
              'inline-flex size-6 items-center justify-center rounded-full bg-secondary text-[10px] font-medium outline-none hover:bg-accent focus-visible:ring-[3px] focus-visible:ring-ring/50',
              others.some(({ uuid }) => uuid === chosen) && 'ring-2 ring-primary',
            )}
          >
            +{others.length}
          </DropdownMenuTrigger>
          <DropdownMenuContent align="end">
            {others.map(user => (
              <DropdownMenuItem key={user.uuid} onSelect={() => toggle(user.uuid)}>
                <CompanyUserAvatar user={user} size="2xs" />
                <span className="flex-1 truncate">
                  {`${user.firstName ?? ''} ${user.lastName ?? ''}`.trim() || 'Unknown'}
                </span>
                {user.uuid === chosen && <Check className="text-link" />}
              </DropdownMenuItem>
            ))}
          </DropdownMenuContent>
        </DropdownMenu>
      )}
    </div>
  )
}
