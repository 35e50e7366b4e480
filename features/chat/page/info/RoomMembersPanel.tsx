import { UserPlus } from 'lucide-react'
import { useState } from 'react'
import { cn } from '@/core/cn'
import { Button } from '@/ui/controls/Button'
import { SearchField } from '@/ui/controls/SearchField'
import type { Room } from '../../chatRecords'
import { DepartmentsList } from './DepartmentsList'
import { AddMembersList, MembersList } from './MembersList'
import { SidePanel } from './SidePanel'
import { useMemberChanges } from './useMemberChanges'
import { useRoomPeople } from './useRoomPeople'

type View = 'members' | 'add' | 'departments'

interface RoomMembersPanelProps {
  room: Room
  onClose(): void
}

/** Who belongs to the room; in channels and rooms of departments also who shall. */
export function RoomMembersPanel({ room, onClose }: RoomMembersPanelProps) {
  const people = useRoomPeople(room)
  const changes = useMemberChanges(room, people)
  const [chosen, setView] = useState<View>('members')
  const [searches, setSearches] = useState({ members: '', add: '', departments: '' })

  const isChannel = room.type !== 'direct' && room.type !== 'department'
  const mayAdd = isChannel || people.ownDepartment !== undefined
  // Another room may have opened that offers less.
  const isOffered = { members: true, add: mayAdd, departments: isChannel }[chosen]
  const view = isOffered ? chosen : 'members'
  const search = searches[view]

  const backToMembers = () => {
    setView('members')
    setSearches({ ...searches, add: '' })
  }
  const titles = { members: `Members (${people.count})`, add: 'Add Members', departments: 'Departments' }

  return (
    <SidePanel
      title={titles[view]}
      onClose={onClose}
      back={view === 'add' ? { label: 'Back to members', onClick: backToMembers } : undefined}
    >
      {isChannel && view !== 'add' && (
        <div role="tablist" aria-label="Show" className="flex shrink-0 gap-4 border-b border-border px-4">
          {(['members', 'departments'] as const).map(tab => (
            <button
              key={tab}
              type="button"
              role="tab"
              aria-selected={tab === view}
              onClick={() => setView(tab)}
              className={cn(
                '-mb-px h-9 border-b-2 font-medium outline-none focus-visible:ring-[3px] focus-visible:ring-ring/50',
                tab === view
                  ? 'border-link text-foreground'
                  : 'border-transparent text-muted-foreground hover:text-foreground',
              )}
            >
              {tab === 'members' ? 'Members' : 'Departments'}
            </button>
          ))}
        </div>
      )}
      <div className="flex shrink-0 flex-col gap-2 px-4 py-3">
        <SearchField
          aria-label={placeholders[view]}
          placeholder={placeholders[view]}
          value={search}
          onChange={text => setSearches({ ...searches, [view]: text })}
        />
        {mayAdd && view === 'members' && (
          <Button variant="outline" size="sm" className="h-7" onClick={() => setView('add')}>
            <UserPlus />
            Add Member
          </Button>
        )}
        {changes.memberError && view !== 'departments' && (
          <p role="alert" className="text-xs wrap-anywhere text-destructive">
            {changes.memberError}
          </p>
        )}
      </div>
      {view === 'members' && <MembersList room={room} people={people} changes={changes} search={search} />}
      {view === 'add' && <AddMembersList people={people} changes={changes} search={search} />}
      {view === 'departments' && <DepartmentsList people={people} changes={changes} search={search} />}
    </SidePanel>
  )
}

const placeholders: Record<View, string> = {
  members: 'Search members...',
  add: 'Search users to add...',
  departments: 'Search departments...',
}
