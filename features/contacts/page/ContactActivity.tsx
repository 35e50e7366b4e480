import {
  LoaderCircle,
  MessageSquare,
  PhoneIncoming,
  PhoneMissed,
  PhoneOutgoing,
  Voicemail,
} from 'lucide-react'
import { useMemo } from 'react'
import { cn } from '@/core/cn'
import { formatTimeAs } from '@/core/text/eventTime'
import type { ConversationItem } from '@/features/history/historyRecords'
import { Button } from '@/ui/controls/Button'
import { Loading } from '@/ui/Loading'
import { LongText } from '@/ui/LongText'
import { NativeEmpty, NativeGroup } from '@/ui/native'
import type { Contact } from '../contactRecords'
import { groupByDay, withSentItems } from './contactActivity'
import { useContactActivity } from './useContactActivity'

interface ContactActivityProps {
  contact: Contact
  /** Shows this own line alone. */
  lineFilter: string | null
  /** What was written here since the contact was opened. */
  sentItems: readonly ConversationItem[]
}

/** The calls and messages with a contact, by day. */
export function ContactActivity({ contact, lineFilter, sentItems }: ContactActivityProps) {
  const { items, running, error, hasMore, loadMore, retry } = useContactActivity(contact, lineFilter)
  const days = useMemo(() => groupByDay(withSentItems(items, sentItems)), [items, sentItems])

  if (days.length === 0 && running) {
    return <Loading />
  }
  const failure = error && (
    <NativeGroup className="flex items-center justify-between gap-3 p-3">
      <span className="text-destructive">{error}</span>
      <Button variant="outline" size="sm" onClick={retry} className="border-t!">
        Try again
      </Button>
    </NativeGroup>
  )
  if (days.length === 0) {
    return (
      failure || (
        <NativeGroup>
          <NativeEmpty>No activity yet</NativeEmpty>
        </NativeGroup>
      )
    )
  }
  return (
    <div className="space-y-4">
      {days.map(([day, items]) => (
        <section key={day} aria-label={day}>
          <h4 className="mb-1 px-1 text-2xs font-medium text-muted-foreground">{day}</h4>
          <NativeGroup>
            {items.map(item => (
              <ContactActivityItem key={item.id} item={item} />
            ))}
          </NativeGroup>
        </section>
      ))}
      {failure ||
        (hasMore && (
          <Button
            variant="outline"
            size="sm"
            disabled={running !== null}
            onClick={loadMore}
            className="mx-auto flex"
          >
            {running === 'more' && <LoaderCircle className="animate-spin" />}
            {running === 'more' ? 'Loading…' : 'Load more'}
          </Button>
        ))}
    </div>
  )
}

const looks = {
  voicemail: { label: 'Voicemail', Icon: Voicemail, tint: 'bg-hold/12 text-hold' },
  missed: { label: 'Missed call', Icon: PhoneMissed, tint: 'bg-destructive/12 text-destructive' },
  callInbound: { label: 'Incoming call', Icon: PhoneIncoming, tint: 'bg-live/12 text-live' },
  callOutbound: { label: 'Outgoing call', Icon: PhoneOutgoing, tint: 'bg-accent text-link' },
  smsInbound: { label: 'Incoming message', Icon: MessageSquare, tint: 'bg-live/12 text-live' },
  smsOutbound: { label: 'Outgoing message', Icon: MessageSquare, tint: 'bg-accent text-link' },
}

function lookOf({ type, recordingType, missed, direction }: ConversationItem): keyof typeof looks {
  const isInbound = direction === 'inbound'
  if (type !== 'call') return isInbound ? 'smsInbound' : 'smsOutbound'
  if (recordingType === 'voicemail') return 'voicemail'
  if (missed) return 'missed'
  return isInbound ? 'callInbound' : 'callOutbound'
}

const timeOfDay = new Intl.DateTimeFormat('en-US', { hour: 'numeric', minute: '2-digit' })

function ContactActivityItem({ item }: { item: ConversationItem }) {
  const { label, Icon, tint } = looks[lookOf(item)]
  return (
    <div className="flex items-start gap-2.5 px-3 py-2">
      <span className={cn('flex size-6 shrink-0 items-center justify-center rounded-full', tint)}>
        <Icon className="size-3.5" />
      </span>
      <div className="min-w-0 flex-1">
        <div className="flex items-baseline gap-2">
          <span className="min-w-0 flex-1 truncate font-medium">{label}</span>
          <time dateTime={item.createdAt} className="shrink-0 text-2xs text-muted-foreground tabular-nums">
            {formatTimeAs(timeOfDay, item.createdAt)}
          </time>
        </div>
        <LongText text={textOf(item)} title="Message" className="text-xs">
          {text => <p className="text-xs wrap-anywhere whitespace-pre-line text-muted-foreground">{text}</p>}
        </LongText>
      </div>
    </div>
  )
}

const textOf = ({ type, duration, message }: ConversationItem) =>
  type === 'call' ? durationText(duration) : message?.trim() || '(no content)'

function durationText(seconds: number | null): string {
  if (!seconds || seconds <= 0) return '—'
  return seconds < 60 ? `${seconds}s` : `${Math.floor(seconds / 60)}m ${seconds % 60}s`
}
