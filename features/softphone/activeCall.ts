import { digitsOf } from '@/core/text/phoneText'
import type { MonitorMode, MonitorSide } from './monitorModes'

export type ActiveCallState = 'incoming' | 'connecting' | 'ringing' | 'active' | 'on-hold' | 'ended'

/** One live call. Records are replaced whole, never changed in place. */
export interface ActiveCall {
  id: string
  /** The SIP stack's own id of the call. */
  sessionId: string
  direction: 'inbound' | 'outbound'
  state: ActiveCallState
  /** The dialled number without post-dial digits, or the caller's; "Unknown" when it hides. */
  remoteNumber: string
  remoteName?: string
  remoteAvatar?: string
  /** What the avatar's colour is chosen from: the call window knows no contacts. */
  remoteColorSeed?: string
  companyName?: string
  companyColor?: string
  localNumber: string
  localPhoneName?: string
  localCompanyName?: string
  localCompanyColor?: string
  /** Shared with the PBX. */
  callUuid?: string
  /** The PBX says that the caller dialled the own extension itself. */
  isDirect?: boolean
  startTime: Date
  answerTime?: Date
  /** Only on the record of a call that has ended. */
  endTime?: Date
  /** Always 0: viewers count from `answerTime`, else `startTime`. */
  duration: number
  isMuted: boolean
  isOnHold: boolean
  /** Every tone sent, in order. */
  dtmfSent?: string
  isMonitor?: true
  monitorSide?: MonitorSide
  /** The mode that waits to be applied, else the one in force. */
  monitorMode?: MonitorMode
  /** How the caller of `startCallMonitor` described the watched call. */
  monitorTarget?: unknown
  monitorAudioMuted?: boolean
}

export function newCallId(): string {
  return `call-${Date.now()}-${Math.random().toString(36).slice(2, 11)}`
}

export function isActiveCallState(state: ActiveCallState): boolean {
  return state !== 'ended'
}

/** Numbers come with and without country code, so one may be the tail of the other. */
export function sameNumber(one: string, other: string): boolean {
  const a = digitsOf(one)
  const b = digitsOf(other)
  return a !== '' && b !== '' && (a.endsWith(b) || b.endsWith(a))
}

export function activeCallMatchesNumber(
  call: ActiveCall,
  peerNumber: string | null | undefined,
  ownerNumber?: string | null,
): boolean {
  if (call.isMonitor || !peerNumber) return false
  if (!sameNumber(call.remoteNumber, peerNumber)) return false
  return !ownerNumber || digitsOf(ownerNumber) === '' || sameNumber(call.localNumber, ownerNumber)
}

interface ConversationNumbers<Id> {
  id: Id
  peerNumber?: string | null
  ownerNumber?: string | null
}

/** Gives each live call to the first conversation that fits and has none yet. */
export function buildActiveCallOwnerMap<Id>(
  conversations: readonly ConversationNumbers<Id>[],
  calls: readonly ActiveCall[],
): Map<Id, ActiveCall> {
  const owners = new Map<Id, ActiveCall>()
  for (const call of calls) {
    if (!isActiveCallState(call.state)) continue
    const owner = conversations.find(
      c => !owners.has(c.id) && activeCallMatchesNumber(call, c.peerNumber, c.ownerNumber),
    )
    if (owner) owners.set(owner.id, call)
  }
  return owners
}
