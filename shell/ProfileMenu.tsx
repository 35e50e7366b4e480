import { type ComponentProps, useState } from 'react'
import { cn } from '@/core/cn'
import { useAuthStore } from '@/core/session/session'
import { userDisplayName, userInitials } from '@/core/text/text'
import { usePresenceStore } from '@/features/directory/presence'
import { Avatar } from '@/ui/Avatar'
import { moveFocus } from '@/ui/lists/moveFocus'
import { Popover, PopoverContent, PopoverTrigger } from '@/ui/overlays/Popover'

/** A role in words. */
export function roleLabel(role: string | undefined): string {
  if (!role) return ''
  if (role.includes('ADMIN')) return 'Admin'
  if (role.includes('MANAGER')) return 'Manager'
  if (role.includes('SUPER') && !role.includes('SUPERVISOR')) return 'Super Admin'
  const word = role.replace('ROLE_', '').toLowerCase()
  return word.charAt(0).toUpperCase() + word.slice(1)
}

/** Roles come in no order; the one that allows the most counts. */
function highestRole(roles: readonly string[] = []): string | undefined {
  const ranks = ['ADMIN', 'MANAGER', 'SUPERVISOR']
  return ranks.flatMap(rank => roles.find(role => role.includes(rank)) ?? [])[0] ?? roles[0]
}

const loadEntries = () => import('./ProfileMenuEntries')

export function ProfileMenu({ isExpanded }: { isExpanded: boolean }) {
  const user = useAuthStore(s => s.user)
  /** Nothing until the service says so; the menu shows what would hold then. */
  const told = usePresenceStore(s => (user ? s.statuses[user.uuid]?.status : undefined))
  const status = told ?? 'online'
  const [isOpen, setIsOpen] = useState(false)
  /** They lead to all settings, whose table the first page does not need. */
  const [Entries, setEntries] = useState<Awaited<ReturnType<typeof loadEntries>>['ProfileMenuEntries']>()
  const name = userDisplayName(user) || 'User'
  const avatar: ComponentProps<typeof Avatar> = {
    name,
    initials: userInitials(user) || 'U',
    imageUrl: user?.avatarUrl,
    colorSeed: user?.uuid,
  }
  const role = roleLabel(highestRole(user?.roles))

  async function open() {
    // The menu takes the focus to its first entry, so it opens with all of them.
    const { ProfileMenuEntries } = await loadEntries()
    setEntries(() => ProfileMenuEntries)
    setIsOpen(true)
  }

  return (
    <Popover open={isOpen} onOpenChange={opens => (opens ? void open() : setIsOpen(false))}>
      <PopoverTrigger
        onPointerEnter={() => void loadEntries().catch(() => {})}
        className={cn(
          'relative flex min-w-0 items-center gap-2 rounded-md p-1 text-left outline-none transition-colors hover:bg-foreground/4 focus-visible:ring-[3px] focus-visible:ring-ring/50',
          isExpanded && 'flex-1',
        )}
      >
        {/* In words, not as a label: whoever speaks to the program says the name that shows. */}
        <span className="sr-only">Profile menu of {!isExpanded && name}</span>
        <Avatar {...avatar} aria-hidden size={isExpanded ? 'sm' : 'md'} presence={told ?? null} />
        {isExpanded && (
          <span className="min-w-0 flex-1">
            <span className="block truncate text-ui font-medium">{name}</span>
            <span aria-hidden className="block truncate text-2xs text-muted-foreground">
              {role}
            </span>
          </span>
        )}
      </PopoverTrigger>
      <PopoverContent
        side={isExpanded ? 'top' : 'right'}
        align={isExpanded ? 'start' : 'end'}
        sideOffset={6}
        className="w-64 p-1"
        onKeyDown={event => moveFocus(event, 'button')}
      >
        <div className="flex items-center gap-3 px-2 py-2">
          <Avatar {...avatar} size="lg" />
          <div className="min-w-0">
            <div className="truncate text-ui font-semibold">{name}</div>
            <div className="text-2xs text-muted-foreground">{role}</div>
          </div>
        </div>
        {Entries && <Entries user={user} status={status} onClose={() => setIsOpen(false)} />}
      </PopoverContent>
    </Popover>
  )
}
