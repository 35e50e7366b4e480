import {
  ArrowRight,
  ExternalLink,
  type LucideIcon,
  MessageSquare,
  PhoneIncoming,
  PhoneMissed,
  PhoneOutgoing,
  Voicemail,
} from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useNavigate } from 'react-router'
import { appBus } from '@/core/appBus'
import { cn } from '@/core/cn'
import { excerpt } from '@/core/text/excerpt'
import { formatPhoneNumber } from '@/core/text/phoneText'
import { ConversationEvent } from '@/features/conversations/open/ConversationEvent'
import { TopicChip } from '@/features/history/TopicChip'
import { usePhoneStore } from '@/features/lines/ownLinesStore'
import { formatCallDuration } from '@/features/softphone/callTiming'
import { Button } from '@/ui/controls/Button'
import { IconButton } from '@/ui/controls/IconButton'
import { LinkifiedText } from '@/ui/LinkifiedText'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@/ui/overlays/Dialog'
import {
  embeddedItemOf,
  placeInInbox,
  type SharedFacts,
  type SharedLook,
  type SharedRecord,
  sharedFactsOf,
  sharedTitles,
} from '../../sharedItem'
import { longTime, shortTime } from './messageTimes'

interface SharedConversationItemCardProps {
  data: SharedRecord
  variant?: 'inline' | 'bubble'
}

const looks: Record<SharedLook, { Icon: LucideIcon; round: string; rule: string }> = {
  sms: { Icon: MessageSquare, round: 'bg-chart-1/12 text-chart-1', rule: 'border-chart-1' },
  voicemail: { Icon: Voicemail, round: 'bg-chart-5/12 text-chart-5', rule: 'border-chart-5' },
  missed: { Icon: PhoneMissed, round: 'bg-destructive/12 text-destructive', rule: 'border-destructive' },
  outgoing: { Icon: PhoneOutgoing, round: 'bg-hold/12 text-hold', rule: 'border-hold' },
  incoming: { Icon: PhoneIncoming, round: 'bg-live/12 text-live', rule: 'border-live' },
}

/** A call or a text that somebody has shared, with the way back to it. */
export function SharedConversationItemCard({ data, variant = 'inline' }: SharedConversationItemCardProps) {
  const facts = sharedFactsOf(data)
  const ends = useEnds(data, facts)
  const openInInbox = useOpenInInbox(data)
  const [isOpen, setOpen] = useState(false)
  const card = { data, facts, ends }
  if (variant === 'bubble' && (facts.type === 'call' || facts.type === 'sms')) {
    return <BubbleCard {...card} onOpenInInbox={openInInbox} />
  }
  return (
    <>
      <SummaryCard {...card} inBubble={variant === 'bubble'} onOpen={() => setOpen(data.id !== undefined)} />
      {isOpen && <DetailsDialog {...card} onOpenInInbox={openInInbox} onClose={() => setOpen(false)} />}
    </>
  )
}

/** Who called or wrote whom: the own line by its name, the other side by its number. */
function useEnds({ ownerNumber = '', peerNumber }: SharedRecord, { isOutbound }: SharedFacts) {
  const line = usePhoneStore(s => s.phoneNumbers.find(({ number }) => number === ownerNumber))
  const own = [line?.label || line?.name, formatPhoneNumber(ownerNumber)].filter(Boolean)
  const ours = [...new Set(own)].join(' · ')
  const theirs = peerNumber ? formatPhoneNumber(peerNumber) : '—'
  const [from, to] = isOutbound ? [ours, theirs] : [theirs, ours]
  return { from, to, company: line?.company }
}

function useOpenInInbox(data: SharedRecord): (() => void) | undefined {
  const navigate = useNavigate()
  if (!data.id) return
  return () => {
    const place = placeInInbox(data)
    if (!place) return
    const { conversationId, itemId } = place
    appBus.emit('conversation:open', conversationId, itemId)
    const hash = [conversationId, itemId].filter(Boolean).join('-')
    void navigate(`/inbox#${hash}`, { preventScrollReset: true })
  }
}

interface CardProps {
  data: SharedRecord
  facts: SharedFacts
  ends: ReturnType<typeof useEnds>
}

function LookIcon({ look, className }: { look: SharedLook; className?: string }) {
  const { Icon, round } = looks[look]
  return (
    <span
      className={cn(
        'inline-flex size-6 shrink-0 items-center justify-center rounded-full [&_svg]:size-3.5',
        round,
        className,
      )}
    >
      <Icon />
    </span>
  )
}

/** The card that the inbox shows, under a line that says whose it is. */
function BubbleCard({ data, facts, ends, onOpenInInbox }: CardProps & { onOpenInInbox?(): void }) {
  return (
    <div className="flex max-w-full flex-col gap-2">
      <div className="flex items-center gap-2 text-xs">
        <LookIcon look={facts.look} />
        <span className="min-w-0 flex-1 truncate tabular-nums">
          <b className="font-semibold">{sharedTitles[facts.look]}</b>
          <span className="text-muted-foreground">
            {' '}
            · {ends.from} → {ends.to}
          </span>
        </span>
        <IconButton
          label="Open in Inbox"
          disabled={!onOpenInInbox}
          onClick={onOpenInInbox}
          className="size-6 [&_svg]:size-3.5"
        >
          <ExternalLink />
        </IconButton>
      </div>
      <ConversationEvent
        item={embeddedItemOf(data)}
        peerNumber={data.peerNumber ?? ''}
        embedded
        onOpen={facts.type === 'call' ? onOpenInInbox : undefined}
      />
    </div>
  )
}

/** The facts at a glance; a click shows all. */
function SummaryCard({ facts, ends, inBubble, onOpen }: CardProps & { inBubble: boolean; onOpen(): void }) {
  const { look, seconds, summary, topics, text, createdAt } = facts
  const duration = seconds > 0 && formatCallDuration(seconds)
  return (
    <button
      type="button"
      onClick={onOpen}
      className={cn(
        'my-1 flex w-fit max-w-[min(340px,100%)] flex-col items-start gap-1 rounded-r-md border-l-[3px] bg-foreground/4 py-2 pr-3 pl-2.5 text-left text-ui outline-none hover:bg-foreground/8 focus-visible:ring-[3px] focus-visible:ring-ring/50',
        looks[look].rule,
        inBubble && 'my-0 w-75 rounded-lg border-l-0 bg-transparent',
      )}
    >
      <span className="flex max-w-full items-center gap-2 text-xs">
        <LookIcon look={look} />
        <span className="min-w-0 truncate">
          <b className="font-semibold">{sharedTitles[look]}</b>
          {ends.company && <span className="text-muted-foreground"> · {ends.company}</span>}
        </span>
      </span>
      <span className="max-w-full truncate font-semibold tabular-nums">
        {ends.from} → {ends.to}
      </span>
      {duration && <span className="text-xs text-muted-foreground tabular-nums">Duration: {duration}</span>}
      {summary && <span className="line-clamp-2 text-xs text-muted-foreground">{summary}</span>}
      {topics.length > 0 && <Topics topics={topics} most={3} />}
      {text && (
        <span dir="auto" className="line-clamp-3 whitespace-pre-line">
          {excerpt(text)}
        </span>
      )}
      {createdAt && <span className="text-2xs text-muted-foreground">{shortTime(createdAt)}</span>}
      {inBubble && (
        <span className="flex items-center gap-1 text-xs font-medium text-link">
          View details
          <ArrowRight className="size-3" />
        </span>
      )}
    </button>
  )
}

function Topics({ topics, most = topics.length }: { topics: readonly string[]; most?: number }) {
  return (
    <span className="flex flex-wrap gap-1">
      {topics.slice(0, most).map(topic => (
        <TopicChip key={topic}>{topic}</TopicChip>
      ))}
      {topics.length > most && <TopicChip>+{topics.length - most}</TopicChip>}
    </span>
  )
}

interface DetailsDialogProps extends CardProps {
  onOpenInInbox?(): void
  onClose(): void
}

function DetailsDialog({ facts, ends, onOpenInInbox, onClose }: DetailsDialogProps) {
  const { look, seconds, summary, topics, text, createdAt } = facts
  const time = longTime(createdAt)
  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent className="max-w-md">
        <DialogHeader className="flex-row items-center gap-3">
          <LookIcon look={look} className="size-11 ring-4 ring-foreground/4 [&_svg]:size-5" />
          <div className="min-w-0">
            <DialogTitle>{sharedTitles[look]}</DialogTitle>
            <DialogDescription>{ends.company || time || 'Conversation item'}</DialogDescription>
          </div>
        </DialogHeader>
        <Section title="Direction" className={cn('rounded-lg p-3', looks[look].round)}>
          <span className="font-semibold text-foreground tabular-nums">
            {ends.from} → {ends.to}
          </span>
        </Section>
        {(seconds > 0 || time) && (
          <div className="flex flex-wrap gap-1.5">
            {seconds > 0 && <TopicChip>Duration {formatCallDuration(seconds)}</TopicChip>}
            {time && <TopicChip>{time}</TopicChip>}
          </div>
        )}
        {summary && (
          <Section title="AI Summary">
            <p className="whitespace-pre-line">{summary}</p>
          </Section>
        )}
        {topics.length > 0 && (
          <Section title="Topics">
            <Topics topics={topics} />
          </Section>
        )}
        {text && (
          <Section title="Message">
            <p dir="auto" className="wrap-anywhere whitespace-pre-line">
              <LinkifiedText text={text} />
            </p>
          </Section>
        )}
        <DialogFooter>
          <Button variant="secondary" size="sm" onClick={onClose}>
            Close
          </Button>
          <Button
            size="sm"
            disabled={!onOpenInInbox}
            onClick={() => {
              onClose()
              onOpenInInbox?.()
            }}
          >
            Open in Inbox
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}

function Section({ title, className, children }: { title: string; className?: string; children: ReactNode }) {
  return (
    <section className={className}>
      <h3 className="mb-1 text-2xs font-medium text-muted-foreground">{title}</h3>
      {children}
    </section>
  )
}
