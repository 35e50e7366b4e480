import { useEffect, useState } from 'react'
import { userDisplayName } from '@/core/text/text'
import { CheckRow } from '@/ui/controls/CheckRow'
import { SearchField } from '@/ui/controls/SearchField'
import { Loading } from '@/ui/Loading'
import { useGrowingList } from '@/ui/lists/useGrowingList'
import { NativeEmpty, NativeGroup } from '@/ui/native'
import { matchesUser } from '../../matchesUser'
import { CompanyUserAvatar } from '../../UserAvatar'
import { useUsersStore } from '../../usersStore'

interface MemberChecklistProps {
  /** By their ids. */
  chosen: ReadonlySet<number>
  onToggle(id: number): void
}

/** Ticks who belongs to a department. */
export function MemberChecklist({ chosen, onToggle }: MemberChecklistProps) {
  const { allUsers, allUsersLoading, fetchAllUsers } = useUsersStore()
  const [search, setSearch] = useState('')
  useEffect(() => void fetchAllUsers(), [fetchAllUsers])

  const found = allUsers.filter(user => matchesUser(user, search))
  const { shown, onScroll } = useGrowingList(found)
  return (
    <section aria-label="Members">
      <div className="mb-1.5 flex items-baseline gap-2 px-1">
        <h3 className="font-semibold">Members</h3>
        <span className="text-xs text-muted-foreground">
          {chosen.size > 0 ? `${chosen.size} selected` : 'Nobody selected yet'}
        </span>
      </div>
      <NativeGroup className="overflow-hidden">
        <SearchField
          aria-label="Search members"
          placeholder="Search"
          value={search}
          onChange={setSearch}
          className="m-1.5"
        />
        <div className="max-h-52 overflow-y-auto p-1" onScroll={onScroll}>
          {shown.map(user => (
            <CheckRow
              key={user.id}
              isChecked={chosen.has(user.id)}
              onToggle={() => onToggle(user.id)}
              className="h-10"
            >
              <CompanyUserAvatar uuid={user.uuid} user={user} size="sm" />
              <span className="w-[36%] truncate">{userDisplayName(user)}</span>
              <span className="min-w-0 flex-1 truncate text-xs text-muted-foreground">{user.email}</span>
            </CheckRow>
          ))}
          {found.length === 0 &&
            (allUsersLoading && allUsers.length === 0 ? (
              <Loading>Loading members…</Loading>
            ) : (
              !allUsersLoading && <NativeEmpty>No members found</NativeEmpty>
            ))}
        </div>
      </NativeGroup>
    </section>
  )
}
