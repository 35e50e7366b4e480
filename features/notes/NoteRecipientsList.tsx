import { useMemo, useState } from 'react'
import { toast } from 'sonner'
import { useAuthStore } from '@/core/session/session'
import { userDisplayName } from '@/core/text/text'
import { useUsersStore } from '@/features/directory/usersStore'
import { usePhoneStore } from '@/features/lines/ownLinesStore'
import { useGrowingList } from '@/ui/lists/useGrowingList'
import { NativeCheckmark } from '@/ui/native'
import { Command, CommandGroup, CommandInput, CommandItem, CommandList } from '@/ui/overlays/Command'
import type { NoteRecipientSelection } from './noteRecipients'
import { NOTE_MAX_RECIPIENTS } from './noteRecords'

interface NoteRecipientsListProps {
  value: NoteRecipientSelection
  onChange(selection: NoteRecipientSelection): void
}

/** Loaded when somebody first wants to choose. */
export default function NoteRecipientsList({ value, onChange }: NoteRecipientsListProps) {
  const [search, setSearch] = useState('')
  const words = search.trim().toLowerCase().split(/\s+/)
  const isFound = (text: string) => words.every(word => text.toLowerCase().includes(word))
  const lines = usePhoneStore(s => s.phoneNumbers).filter(line =>
    isFound(`${line.name} ${line.friendlyNumber}`),
  )
  const { shown, onScroll } = useGrowingList(useColleagues().filter(({ label }) => isFound(label)))

  function toggle(list: 'userUuids' | 'phoneNumbers', entry: string): void {
    const chosen = value[list]
    if (chosen.includes(entry)) {
      onChange({ ...value, [list]: chosen.filter(other => other !== entry) })
    } else if (value.userUuids.length + value.phoneNumbers.length >= NOTE_MAX_RECIPIENTS) {
      toast.error(`You can notify up to ${NOTE_MAX_RECIPIENTS} recipients`)
    } else {
      onChange({ ...value, [list]: [...chosen, entry] })
    }
  }

  return (
    <Command shouldFilter={false} label="Who is notified">
      <CommandInput autoFocus placeholder="Search colleagues…" value={search} onValueChange={setSearch} />
      <CommandList className="max-h-none flex-1" onScroll={onScroll}>
        {lines.length > 0 && (
          <CommandGroup heading="Your lines">
            {lines.map(({ number, name, friendlyNumber }) => (
              <Entry
                key={number}
                value={`line ${number}`}
                label={name || friendlyNumber}
                isChosen={value.phoneNumbers.includes(number)}
                onToggle={() => toggle('phoneNumbers', number)}
              />
            ))}
          </CommandGroup>
        )}
        {shown.length > 0 && (
          <CommandGroup heading="Colleagues">
            {shown.map(({ uuid, label }) => (
              <Entry
                key={uuid}
                value={uuid}
                label={label}
                isChosen={value.userUuids.includes(uuid)}
                onToggle={() => toggle('userUuids', uuid)}
              />
            ))}
          </CommandGroup>
        )}
        {lines.length + shown.length === 0 && (
          <p className="py-6 text-center text-xs text-muted-foreground">No one found.</p>
        )}
      </CommandList>
    </Command>
  )
}

interface EntryProps {
  value: string
  label: string
  isChosen: boolean
  onToggle(): void
}

function Entry({ value, label, isChosen, onToggle }: EntryProps) {
  return (
    <CommandItem value={value} aria-checked={isChosen} onSelect={onToggle}>
      <NativeCheckmark checked={isChosen} />
      <span className="truncate">{label}</span>
    </CommandItem>
  )
}

function useColleagues() {
  const users = useUsersStore(s => s.allUsers)
  const ownUuid = useAuthStore(s => s.user?.uuid)
  return useMemo(
    () =>
      users
        .filter(({ uuid }) => uuid && uuid !== ownUuid)
        .map(user => ({ uuid: user.uuid, label: userDisplayName(user) || user.uuid }))
        .sort((one, other) => one.label.localeCompare(other.label)),
    [users, ownUuid],
  )
}
