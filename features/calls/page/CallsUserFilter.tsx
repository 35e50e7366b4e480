import { ChevronDown, UserRound, X } from 'lucide-react'
import { lazy, Suspense } from 'react'
import { cn } from '@/core/cn'
import { useUsersStore } from '@/features/directory/usersStore'
import { Chip } from '@/ui/Chip'
import { IconButton } from '@/ui/controls/IconButton'
import { Popover, PopoverContent, PopoverTrigger } from '@/ui/overlays/Popover'
import { useCallsStore } from '../callsStore'

const CallsUserList = lazy(() => import('./CallsUserList'))

/** Lists only the calls that the chosen colleagues placed or answered. */
export function CallsUserFilter() {
  const userUuids = useCallsStore(s => s.userUuids)
  const { setUserUuids } = useCallsStore.getState()
  const [first] = userUuids
  const name = useUsersStore(s => (first ? s.getUserDisplayName(first) : 'User'))
  const isActive = userUuids.length > 0
  return (
    <span className="relative shrink-0">
      <Popover
        onOpenChange={isOpen => {
          if (isOpen) void useUsersStore.getState().fetchAllUsers()
        }}
      >
        <PopoverTrigger asChild>
          <Chip isActive={isActive} title="Filter by user" className={cn('max-w-48', isActive && 'pr-8')}>
            <UserRound className="shrink-0" />
            <span className="truncate">{userUuids.length > 1 ? `${userUuids.length} users` : name}</span>
            {!isActive && <ChevronDown />}
          </Chip>
        </PopoverTrigger>
        <PopoverContent align="start" sideOffset={6} className="w-72 overflow-hidden p-0">
          <Suspense fallback={<div className="h-80" />}>
            <CallsUserList />
          </Suspense>
        </PopoverContent>
      </Popover>
      {isActive && (
        <IconButton
          label="Clear user filter"
          onClick={() => setUserUuids([])}
          className="absolute top-1 right-1.5 size-5 rounded-full text-link [&_svg]:size-3.5"
        >
          <X />
        </IconButton>
      )}
    </span>
  )
}
