import { Check } from 'lucide-react'
import { useState } from 'react'
import { userDisplayName } from '@/core/text/text'
import { matchesUser } from '@/features/directory/matchesUser'
import { CompanyUserAvatar } from '@/features/directory/UserAvatar'
import { useUsersStore } from '@/features/directory/usersStore'
import { useGrowingList } from '@/ui/lists/useGrowingList'
import { Command, CommandInput, CommandItem, CommandList } from '@/ui/overlays/Command'

interface UserFilterListProps {
  userUuid: string | null
  onChoose(userUuid: string | null): void
}

/** Loaded when the filter first opens. */
export default function UserFilterList({ userUuid, onChoose }: UserFilterListProps) {
  const [search, setSearch] = useState('')
  const users = useUsersStore(s => s.allUsers)
  const { shown, onScroll } = useGrowingList(users.filter(user => matchesUser(user, search)))
  return (
    <Command shouldFilter={false} label="Filter by user">
      <CommandInput autoFocus placeholder="Search users..." value={search} onValueChange={setSearch} />
      <CommandList className="max-h-none flex-1 p-1" onScroll={onScroll}>
        {/* While somebody searches, Enter takes the first name. */}
        {search === '' && (
          <CommandItem value="all" onSelect={() => onChoose(null)}>
            <span className="flex-1">All users</span>
            {userUuid === null && <Check className="text-link" />}
          </CommandItem>
        )}
        {shown.map(user => (
          <CommandItem key={user.uuid} value={user.uuid} onSelect={() => onChoose(user.uuid)}>
            <CompanyUserAvatar user={user} size="2xs" />
            <span className="flex-1 truncate">{userDisplayName(user)}</span>
            {user.uuid === userUuid && <Check className="text-link" />}
          </CommandItem>
        ))}
        {users.length === 0 && <p className="py-6 text-center text-xs text-muted-foreground">No users</p>}
      </CommandList>
    </Command>
  )
}
