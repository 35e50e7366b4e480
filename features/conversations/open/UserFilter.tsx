import { ChevronDown, UserRound } from 'lucide-react'
import { lazy, Suspense, useState } from 'react'
import { cn } from '@/core/cn'
import { useUsersStore } from '@/features/directory/usersStore'
import { Popover, PopoverContent, PopoverTrigger } from '@/ui/overlays/Popover'

const UserFilterList = lazy(() => import('./UserFilterList'))

interface UserFilterProps {
  userUuid: string | null
  onChange(userUuid: string | null): void
}

/** Chooses the colleague whose calls and messages are shown. */
export function UserFilter({ userUuid, onChange }: UserFilterProps) {
  const [isOpen, setOpen] = useState(false)
  const name = useUsersStore(s => (userUuid ? s.getUserDisplayName(userUuid) : null))

  return (
    <Popover open={isOpen} onOpenChange={setOpen}>
      <PopoverTrigger
        title="Filter by user"
        className={cn(
          'inline-flex h-6 max-w-40 shrink-0 items-center gap-1.5 rounded-full px-2 text-xs text-muted-foreground outline-none transition-colors',
          'hover:bg-accent hover:text-foreground focus-visible:ring-[3px] focus-visible:ring-ring/50',
          userUuid && 'bg-accent text-link',
        )}
      >
        <UserRound className="size-3.5 shrink-0" />
        <span className="truncate @max-[25rem]:hidden">{name ?? 'User'}</span>
        <ChevronDown className="size-3 shrink-0 @max-[25rem]:hidden" />
      </PopoverTrigger>
      <PopoverContent align="end" className="h-72 w-60 p-0">
        <Suspense>
          <UserFilterList
            userUuid={userUuid}
            onChoose={uuid => {
              setOpen(false)
              onChange(uuid)
            }}
          />
        </Suspense>
      </PopoverContent>
    </Popover>
  )
}
