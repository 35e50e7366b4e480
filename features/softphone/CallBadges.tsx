import { PhoneIncoming, PhoneOutgoing } from 'lucide-react'
import type { ActiveCall } from './activeCall'

/** The caller dialled the user's own extension, not the company. */
export function DirectBadge() {
  return (
    <span className="shrink-0 rounded bg-live/15 px-1 text-[10px]/4 font-semibold tracking-wide text-live uppercase">
      Direct
    </span>
  )
}

export function DirectionIcon({ call }: { call: Pick<ActiveCall, 'direction'> }) {
  const isInbound = call.direction === 'inbound'
  const Icon = isInbound ? PhoneIncoming : PhoneOutgoing
  return (
    <Icon
      role="img"
      aria-label={isInbound ? 'Incoming call' : 'Outgoing call'}
      className="size-3.5 shrink-0 text-muted-foreground"
    />
  )
}
