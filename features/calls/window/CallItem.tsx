import { Grid3x3 } from 'lucide-react'
import type { ReactNode } from 'react'
import { cn } from '@/core/cn'
import { formatPhoneNumber } from '@/core/text/phoneText'
import { contactNameOf } from '@/features/contacts/contactNames'
import { useContactsStore } from '@/features/contacts/contactsStore'
import type { ActiveCall } from '@/features/softphone/activeCall'
import { DirectBadge, DirectionIcon } from '@/features/softphone/CallBadges'
import { CallTimer, HoldOrTimer } from '@/features/softphone/CallTimer'
import { phaseOf } from '../liveCalls'
import { AnswerButton, CallButton, HangUpButton, HoldButton, MuteButton, RejectButton } from './CallButton'
import { CallPeerAvatar } from './CallPeerAvatar'

interface CallItemProps {
  call: ActiveCall
  /** A pill for narrow places, without the ways to hold the call. */
  compact?: boolean
  onAnswer?(): void
  onReject?(): void
  onHangup?(): void
  onToggleMute?(): void
  onToggleHold?(): void
  onShowDialpad?(): void
}

/** One live call with its controls. */
export function CallItem(props: CallItemProps) {
  const { call, compact = false } = props
  const contactName = useContactsStore(s => contactNameOf(s.findContact(call.localNumber, call.remoteNumber)))
  const name = contactName || call.remoteName || formatPhoneNumber(call.remoteNumber)
  return compact ? <CompactRow {...props} name={name} /> : <FullRow {...props} name={name} />
}

interface RowProps extends CallItemProps {
  name: string
}

function FullRow(props: RowProps) {
  const { call, name } = props
  return (
    <div className="dark flex items-center gap-3 rounded-xl bg-background p-2.5 text-ui text-foreground">
      <CallPeerAvatar call={call} size="lg" />
      <div className="min-w-0 flex-1">
        <Name call={call} name={name}>
          <DirectionIcon call={call} />
        </Name>
        <div className="flex gap-1.5 text-xs text-muted-foreground">
          <span className="shrink-0 tabular-nums">{formatPhoneNumber(call.remoteNumber)}</span>
          <CompanyName call={call} />
        </div>
        {call.localCompanyName && (
          <div className="truncate text-2xs text-muted-foreground">{call.localCompanyName}</div>
        )}
      </div>
      <FullControls {...props} />
    </div>
  )
}

function FullControls(props: RowProps) {
  const { call, name, onAnswer, onReject, onHangup, onToggleMute, onToggleHold } = props
  switch (phaseOf(call)) {
    case 'incoming':
      return (
        <>
          <AnswerButton of={name} onClick={onAnswer} />
          <RejectButton of={name} onClick={onReject} />
        </>
      )
    case 'connecting':
      return (
        <>
          <WaitingChip>{call.state === 'ringing' ? 'Ringing' : 'Calling'}</WaitingChip>
          <HangUpButton of={name} onClick={onHangup} />
        </>
      )
    case 'up':
      return (
        <>
          <HoldButton of={name} call={call} onClick={onToggleHold} />
          <MuteButton of={name} call={call} onClick={onToggleMute} />
          <HangUpButton of={name} onClick={onHangup} />
          <HoldOrTimer call={call} />
        </>
      )
  }
}

function CompactRow(props: RowProps) {
  const { call, name, onAnswer, onReject, onHangup, onToggleMute, onShowDialpad } = props
  const phase = phaseOf(call)
  return (
    <div className="dark flex items-center gap-2 rounded-full bg-background py-1 pr-2.5 pl-1 text-ui text-foreground">
      <CallPeerAvatar call={call} size="md" />
      <div className="min-w-0 flex-1">
        <Name call={call} name={name} />
        <div className="truncate text-2xs text-muted-foreground tabular-nums">
          {formatPhoneNumber(call.remoteNumber)}
        </div>
      </div>
      <CompanyName call={call} />
      {phase === 'up' && (
        <>
          <CallButton of={name} label="Keypad" icon={Grid3x3} onClick={onShowDialpad} />
          <MuteButton of={name} call={call} onClick={onToggleMute} />
          <HangUpButton of={name} onClick={onHangup} />
          <CallTimer call={call} className="text-xs font-medium text-live" />
        </>
      )}
      {phase === 'incoming' && (
        <>
          <AnswerButton of={name} onClick={onAnswer} />
          <RejectButton of={name} onClick={onReject} />
        </>
      )}
    </div>
  )
}

function Name({ call, name, children }: { call: ActiveCall; name: string; children?: ReactNode }) {
  return (
    <div className="flex items-center gap-1.5">
      <span dir="auto" className="truncate font-medium">
        {name}
      </span>
      {children}
      {call.isDirect && <DirectBadge />}
    </div>
  )
}

const companyTints: Partial<Record<string, string>> = {
  green: 'text-live',
  purple: 'text-chart-5',
  red: 'text-destructive',
  blue: 'text-link',
  orange: 'text-[#ff9f5a]',
}

function CompanyName({ call }: { call: ActiveCall }) {
  if (!call.companyName) return null
  const tint = companyTints[call.companyColor ?? ''] ?? 'text-hold'
  return <span className={cn('truncate text-xs', tint)}>{call.companyName}</span>
}

export function WaitingChip({ children }: { children: ReactNode }) {
  return (
    <span className="shrink-0 rounded-full bg-hold/15 px-2 text-2xs/5 font-medium text-hold animate-pulse">
      {children}
    </span>
  )
}
