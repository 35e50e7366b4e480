import { EllipsisVertical, Phone, PhoneCall, PhoneMissed } from 'lucide-react'
import { memo, type ReactNode, useState } from 'react'
import { cn } from '@/core/cn'
import { formatEventTime } from '@/core/eventTime'
import { formatCallDuration, useCallDuration } from '@/features/calls/callTiming'
import { PhonePeerAvatar } from '@/features/contacts/ContactAvatar'
import type { ApiContact } from '@/features/contacts/contactRecords'
import { type ActiveCall, useActiveCallForNumber } from '@/features/softphone/activeCallsStore'
import { CountBadge } from '@/ui/CountBadge'
import { DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from '@/ui/DropdownMenu'
import { IconButton } from '@/ui/IconButton'
import { type Point, PointerMenu } from '@/ui/PointerMenu'
import { ConversationActions } from './ConversationActions'
import { peerNameOf, previewOf } from './conversationText'
import type { Conversation } from './historyRecords'
import { placeCall } from './placeCall'
import { useViaLine } from './useViaLine'

export interface ConversationRowProps {
  conversation: Conversation
  contact?: ApiContact | null
  isSelected?: boolean
  onSelect(conversation: Conversation): void
  /** The call that a list gives this row; without a list the row looks for its own. */
  liveCall?: ActiveCall | null
  /** A list is one stop of the Tab key: the arrow keys move on from there. */
  isTabStop?: boolean
}

/** One conversation: who, what happened last, through which line, when, and how much is unread. */
export const ConversationRow = memo(function ConversationRow(props: ConversationRowProps) {
  const { conversation, contact, isSelected = false, onSelect, isTabStop = true } = props
  const { ownerNumber, peerNumber, lastEvent, unreadCount } = conversation
  const ownCall = useActiveCallForNumber(props.liveCall === undefined ? peerNumber : null, ownerNumber)
  const call = props.liveCall === undefined ? ownCall : props.liveCall
  const callTime = formatCallDuration(useCallDuration(call))
  const viaLine = useViaLine(ownerNumber)

  const [isHovered, setHovered] = useState(false)
  const [hasFocus, setFocus] = useState(false)
  const [isMenuOpen, setMenuOpen] = useState(false)
  const [menuPoint, setMenuPoint] = useState<Point | null>(null)
  const showsActions = isHovered || hasFocus || isMenuOpen

  const tabIndex = isTabStop ? 0 : -1
  const name = peerNameOf(conversation, contact)
  const actions = <ConversationActions conversation={conversation} contact={contact} name={name} />

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only shows the actions of the buttons inside
    <div
      data-slot="conversation-row"
      // A finger that opens the conversation must not find a button under it.
      onPointerEnter={event => setHovered(event.pointerType !== 'touch')}
      onPointerLeave={() => setHovered(false)}
      onFocus={event => setFocus(event.target.matches(':focus-visible'))}
      onBlur={() => setFocus(false)}
      onContextMenu={event => {
        event.preventDefault()
        setMenuPoint({ x: event.clientX, y: event.clientY })
      }}
      className={cn(
        'relative mx-1.5 rounded-lg hover:bg-foreground/4',
        showsActions && 'bg-foreground/4',
        isSelected && 'bg-accent hover:bg-accent',
      )}
    >
      <button
        type="button"
        data-conversation={conversation.id}
        aria-current={isSelected || undefined}
        tabIndex={tabIndex}
        onClick={() => onSelect(conversation)}
        className="flex w-full items-start gap-3 rounded-lg px-2.5 py-2 text-left outline-none focus-visible:ring-2 focus-visible:ring-ring focus-visible:ring-inset"
      >
        <PhonePeerAvatar
          peerNumber={peerNumber}
          contact={contact}
          name={name}
          size="lg"
          className={cn(call && 'ring-2 ring-live ring-offset-2 ring-offset-background')}
        />
        <span className={cn('block min-w-0 flex-1 self-center', showsActions && 'pr-16')}>
          <Line
            end={!showsActions && (call ? <CallPill call={call} time={callTime} /> : <Time of={lastEvent} />)}
          >
            <span className={cn('truncate tabular-nums', unreadCount > 0 ? 'font-semibold' : 'font-medium')}>
              {name}
            </span>
          </Line>
          <Line end={!showsActions && !call && <CountBadge count={unreadCount} />}>
            {call ? (
              <CallState call={call} time={callTime} />
            ) : lastEvent?.type === 'call' && lastEvent.isMissed ? (
              <span className="flex items-center gap-1.5 text-destructive">
                <PhoneMissed className="size-3.5 shrink-0" />
                Missed call
              </span>
            ) : (
              <span className={cn('truncate', unreadCount === 0 && 'text-muted-foreground')}>
                {previewOf(lastEvent)}
              </span>
            )}
          </Line>
          {viaLine && <span className="block truncate text-2xs text-muted-foreground">{viaLine}</span>}
        </span>
      </button>
      {/* Hidden, not gone: a menu or dialog that closes gives the focus back to its button. */}
      <div
        aria-hidden={!showsActions}
        className={cn(
          'absolute top-1/2 right-2 flex -translate-y-1/2 items-center gap-0.5',
          !showsActions && 'pointer-events-none opacity-0',
        )}
      >
        <IconButton
          label="Call"
          tabIndex={tabIndex}
          className="bg-live/12 text-live hover:bg-live/20 hover:text-live"
          onClick={() => void placeCall(peerNumber, ownerNumber)}
        >
          <Phone className="size-3.5" />
        </IconButton>
        <DropdownMenu open={isMenuOpen} onOpenChange={setMenuOpen}>
          <DropdownMenuTrigger asChild>
            <IconButton label="More options" tabIndex={tabIndex}>
              <EllipsisVertical />
            </IconButton>
          </DropdownMenuTrigger>
          <DropdownMenuContent align="end" className="w-48">
            {actions}
          </DropdownMenuContent>
        </DropdownMenu>
      </div>
      <PointerMenu point={menuPoint} onClose={() => setMenuPoint(null)} className="w-48">
        {actions}
      </PointerMenu>
    </div>
  )
})

function Line({ end, children }: { end: ReactNode; children: ReactNode }) {
  return (
    <span className="flex h-4.5 items-center gap-2">
      <span className="flex min-w-0 flex-1">{children}</span>
      {end}
    </span>
  )
}

function Time({ of: event }: { of: Conversation['lastEvent'] }) {
  return (
    <span className="shrink-0 text-2xs text-muted-foreground tabular-nums">
      {formatEventTime(event?.createdAt)}
    </span>
  )
}

interface TimedCallProps {
  call: ActiveCall
  time: string
}

function CallPill({ call, time }: TimedCallProps) {
  const tint = { active: 'bg-live/12 text-live', 'on-hold': 'bg-hold/12 text-hold' }[call.state as string]
  if (!tint) return null
  return (
    <span className={cn('shrink-0 rounded-full px-2 text-2xs/[16px] font-medium tabular-nums', tint)}>
      {time}
    </span>
  )
}

function CallState({ call, time }: TimedCallProps) {
  return (
    <span
      className={cn(
        'flex min-w-0 items-center gap-1.5 tabular-nums',
        call.state === 'on-hold' ? 'text-hold' : 'text-live',
      )}
    >
      <PhoneCall className="size-3.5 shrink-0 animate-pulse" />
      <span className="truncate">{callText(call, time)}</span>
    </span>
  )
}

function callText({ state }: ActiveCall, time: string): string {
  if (state === 'incoming') return 'Incoming call'
  if (state === 'ringing' || state === 'connecting') return 'Calling...'
  return `${state === 'on-hold' ? 'On hold' : 'In call'} - ${time}`
}
