import { memo, useState } from 'react'
import { cn } from '@/core/cn'
import { Avatar } from '@/ui/Avatar'
import { Chip } from '@/ui/Chip'
import { SearchField } from '@/ui/controls/SearchField'
import { ScrollRow } from '@/ui/lists/ScrollRow'
import { NATIVE_TABLE_HEADER_CLASS, NATIVE_TH_CLASS, NativeEmpty } from '@/ui/native'
import { TableScroller } from '@/ui/table/TableScroller'
import type { DialerLead, LeadStatus } from '../dialerData'
import { DialerSectionLabel } from './DialerSectionLabel'

const LEAD_FILTERS: readonly { value: LeadStatus | 'all'; label: string }[] = [
  { value: 'all', label: 'All' },
  { value: 'queued', label: 'Queued' },
  { value: 'contacted', label: 'Contacted' },
  { value: 'callback', label: 'Callback' },
  { value: 'voicemail', label: 'Voicemail' },
  { value: 'no-answer', label: 'No answer' },
  { value: 'dnc', label: 'DNC' },
]

const badges: Record<LeadStatus, readonly [label: string, look: string]> = {
  queued: ['Queued', 'bg-foreground/6 text-muted-foreground'],
  contacted: ['Contacted', 'bg-live/12 text-live'],
  callback: ['Callback', 'bg-accent text-link'],
  voicemail: ['Voicemail', 'bg-hold/12 text-hold'],
  'no-answer': ['No answer', 'bg-foreground/6 text-muted-foreground'],
  dnc: ['Do not call', 'bg-destructive/10 text-destructive'],
}

const columns = [
  ['Contact', 'w-[36%] pl-5'],
  ['Phone', 'w-41'],
  ['Status', 'w-24'],
  ['Attempts', 'w-20 text-right'],
  ['Last attempt', ''],
] as const

interface LeadListPanelProps {
  leads: readonly DialerLead[]
  activeId: string | undefined
  inFlightIds: readonly string[]
}

export function LeadListPanel({ leads, activeId, inFlightIds }: LeadListPanelProps) {
  const [filter, setFilter] = useState<LeadStatus | 'all'>('all')
  const [search, setSearch] = useState('')
  const typed = search.trim().toLowerCase()
  const shown = leads.filter(
    ({ status, name, company, phone, title }) =>
      (filter === 'all' || status === filter) &&
      [name, company, phone, title].some(text => text.toLowerCase().includes(typed)),
  )

  return (
    <section className="flex min-h-64 flex-1 shrink-0 flex-col border-t border-border @max-5xl:order-2">
      <div className="px-5 pt-3">
        <DialerSectionLabel title="Contact list" note={`${shown.length} of ${leads.length}`} />
        <div className="flex items-center gap-2 pb-2">
          <ScrollRow className="-ml-1 flex-1 gap-0.5 mask-r-from-[calc(100%-20px)] pr-4">
            {LEAD_FILTERS.map(({ value, label }) => (
              <Chip
                key={value}
                isActive={value === filter}
                onClick={() => setFilter(value)}
                className="h-6.5 px-2.5"
              >
                {label}
              </Chip>
            ))}
          </ScrollRow>
          <SearchField
            aria-label="Search list"
            placeholder="Search list…"
            value={search}
            onChange={setSearch}
            className="w-40 shrink-0"
          />
        </div>
      </div>
      <TableScroller label="Contact list" className="min-h-0 flex-1 overflow-auto">
        <table className="w-full min-w-[682px] table-fixed">
          <thead className={cn(NATIVE_TABLE_HEADER_CLASS, 'bg-background')}>
            <tr>
              {columns.map(([name, look]) => (
                <th key={name} className={cn(NATIVE_TH_CLASS, 'px-2', look)}>
                  {name}
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {shown.map(lead => (
              <LeadRow
                key={lead.id}
                lead={lead}
                mark={lead.id === activeId ? 'active' : inFlightIds.includes(lead.id) ? 'in-flight' : null}
              />
            ))}
            {shown.length === 0 && (
              <tr>
                <td colSpan={columns.length}>
                  <NativeEmpty>No contacts match this filter.</NativeEmpty>
                </td>
              </tr>
            )}
          </tbody>
        </table>
      </TableScroller>
    </section>
  )
}

const marks = {
  active: { row: 'bg-live/8', dot: 'bg-live' },
  'in-flight': { row: 'bg-link/6', dot: 'bg-link' },
}

interface LeadRowProps {
  lead: DialerLead
  mark: keyof typeof marks | null
}

const LeadRow = memo(function LeadRow({ lead, mark }: LeadRowProps) {
  const [label, look] = badges[lead.status]
  return (
    <tr data-lead={lead.id} className={cn('h-11', mark ? marks[mark].row : 'hover:bg-foreground/4')}>
      <td className="pr-2 pl-5">
        <span className="flex items-center gap-2.5">
          <Avatar name={lead.name} initials={lead.initials} colorSeed={lead.id} size="sm" />
          <span className="min-w-0">
            <span className="flex items-center gap-1.5">
              <span className="truncate font-medium">{lead.name}</span>
              {mark && (
                <span
                  aria-hidden
                  className={cn('size-1.5 shrink-0 animate-pulse rounded-full', marks[mark].dot)}
                />
              )}
            </span>
            <span className="block truncate text-2xs text-muted-foreground">
              {lead.title} · {lead.company}
            </span>
          </span>
        </span>
      </td>
      <td className="truncate px-2 text-xs tabular-nums">
        {lead.phone}
        <span className="text-muted-foreground"> · {lead.tz}</span>
      </td>
      <td className="px-2">
        <span className={cn('rounded-full px-2 text-2xs/5 font-medium whitespace-nowrap', look)}>
          {label}
        </span>
      </td>
      <td className="px-2 text-right text-xs tabular-nums">{lead.attempts}</td>
      <td className="truncate px-2 text-xs text-muted-foreground tabular-nums">{lead.lastAttempt ?? '—'}</td>
    </tr>
  )
})
