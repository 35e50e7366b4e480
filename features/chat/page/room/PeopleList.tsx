import { Check, Search, X } from 'lucide-react'
import { useEffect, useState } from 'react'
import type { User } from '@/core/services/records'
import { useAuthStore } from '@/core/session/session'
import { userDisplayName } from '@/core/text/text'
import { matchesUser } from '@/features/directory/matchesUser'
import { CompanyUserAvatar } from '@/features/directory/UserAvatar'
import { useUsersStore } from '@/features/directory/usersStore'
import { IconButton } from '@/ui/controls/IconButton'
import { Input } from '@/ui/controls/Input'
import { useGrowingList } from '@/ui/lists/useGrowingList'

interface PeopleListProps {
  placeholder: string
  /** Uuids; without it nobody is marked. */
  chosen?: readonly string[]
  onChoose(user: User): void
}

/** Everybody else in the company, found by name or e-mail. */
export function PeopleList({ placeholder, chosen, onChoose }: PeopleListProps) {
  const [search, setSearch] = useState('')
  const ownUuid = useAuthStore(s => s.user?.uuid)
  const allUsers = useUsersStore(s => s.allUsers)
  const error = useUsersStore(s => s.allUsersError)
  useEffect(() => void useUsersStore.getState().fetchAllUsers(), [])
  const found = allUsers.filter(user => user.uuid && user.uuid !== ownUuid && matchesUser(user, search))
  const { shown, onScroll } = useGrowingList(found)
  return (
    <div className="flex flex-col gap-2">
      <div className="relative">
        <Search className="absolute top-1/2 left-3 size-4 -translate-y-1/2 text-muted-foreground" />
        <Input
          autoFocus
          aria-label={placeholder}
          placeholder={placeholder}
          value={search}
          onChange={event => setSearch(event.target.value)}
          className="px-9"
        />
        {search && (
          <IconButton
            label="Clear search"
            onClick={() => setSearch('')}
            className="absolute top-1/2 right-1 -translate-y-1/2"
          >
            <X />
          </IconButton>
        )}
      </div>
      <ul onScroll={onScroll} className="max-h-56 overflow-y-auto">
        {shown.map(user => (
          <li key={user.uuid}>
            <button
              type="button"
              aria-pressed={chosen?.includes(user.uuid)}
              onClick={() => onChoose(user)}
              className="flex w-full items-center gap-2.5 rounded-md px-2 py-1.5 text-left outline-none hover:bg-foreground/4 focus-visible:ring-2 focus-visible:ring-ring focus-visible:ring-inset"
            >
              <CompanyUserAvatar user={user} uuid={user.uuid} size="sm" />
              <span className="min-w-0 flex-1">
                <span className="block truncate font-medium">{userDisplayName(user)}</span>
                <span className="block truncate text-xs text-muted-foreground">{user.email}</span>
              </span>
              {chosen?.includes(user.uuid) && <Check className="size-4 text-link" />}
            </button>
          </li>
        ))}
        {found.length === 0 && (
          <li className="py-6 text-center text-muted-foreground">{error ?? 'No users found'}</li>
        )}
      </ul>
    </div>
  )
}
