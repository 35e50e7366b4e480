import { Check } from 'lucide-react'
import { useState } from 'react'
import { cn } from '@/core/cn'
import { CompanyUserAvatar } from '@/features/directory/UserAvatar'
import { useGrowingList } from '@/ui/lists/useGrowingList'
import { Command, CommandInput, CommandItem, CommandList } from '@/ui/overlays/Command'
import { type Person, usePeople } from './usePeople'

interface PeopleListProps {
  /** What it is for. */
  label: string
  /** Everybody, unless they are given. */
  people?: readonly Person[]
  /** Uuids. Without it nobody carries a check mark. */
  chosen?: readonly string[]
  /** What the check mark says. */
  chosenText?: string
  /** Stands at the end of a row. */
  hintOf?(uuid: string): string | undefined
  onChoose(uuid: string): void
}

/** A searchable list of everybody, for a popover. */
export function PeopleList({ label, chosen, chosenText, hintOf, onChoose, ...props }: PeopleListProps) {
  const [search, setSearch] = useState('')
  const everybody = usePeople()
  const people = props.people ?? everybody
  const words = search.trim().toLowerCase()
  const found = people.filter(person => person.label.toLowerCase().includes(words))
  const { shown, onScroll } = useGrowingList(found)
  return (
    <Command shouldFilter={false} label={label}>
      <CommandInput autoFocus placeholder="Search people…" value={search} onValueChange={setSearch} />
      <CommandList className="max-h-64 p-1" onScroll={onScroll}>
        {shown.map(({ uuid, label }) => (
          <CommandItem key={uuid} value={uuid} onSelect={() => onChoose(uuid)}>
            {chosen && <Check className={cn('text-link', !chosen.includes(uuid) && 'invisible')} />}
            <CompanyUserAvatar uuid={uuid} size="2xs" />
            <span className="flex-1 truncate">{label}</span>
            {hintOf?.(uuid) && <span className="text-2xs text-muted-foreground">{hintOf(uuid)}</span>}
            {chosen?.includes(uuid) && <span className="sr-only">{chosenText}</span>}
          </CommandItem>
        ))}
        {found.length === 0 && (
          <p className="py-6 text-center text-xs text-muted-foreground">No one found.</p>
        )}
      </CommandList>
    </Command>
  )
}
