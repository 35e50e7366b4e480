import type { Invitation } from 'sip.js'
import { digitsOf } from '@/core/text/phoneText'
import { type ActiveCall, sameNumber } from '../activeCall'

/** An incoming INVITE as the phone reads it. One call can arrive as several. */
export interface IncomingLeg {
  invitation: Invitation
  remoteNumber: string
  remoteName: string | undefined
  localNumber: string
  sipCallUuid: string | undefined
  isDirect: boolean
}

export function parseIncomingLeg(invitation: Invitation, ownExtension: string): IncomingLeg {
  const { request, remoteIdentity, localIdentity } = invitation
  const header = (name: string) => request.getHeader(name)?.trim() || undefined
  const { displayName } = remoteIdentity
  // A number may bring parameters along.
  const [remoteNumber = ''] = (remoteIdentity.uri.user ?? '').split(';')
  // Where a caller has no name, many a PBX repeats the number. Of a hidden caller it is the only one.
  const isNamed = /[^\d\s+().-]/.test(displayName) || (displayName && !sameNumber(displayName, remoteNumber))
  return {
    invitation,
    remoteNumber: remoteNumber || 'Unknown',
    remoteName: isNamed ? displayName : undefined,
    localNumber: header('X-Destination-Number') ?? (localIdentity.uri.user || ownExtension),
    sipCallUuid: header('X-Call-UUID'),
    isDirect: header('X-Direct-Extension') === ownExtension.trim(),
  }
}

/** A call on screen that still rings. */
interface RingingCall {
  call: ActiveCall
  sipCallId: string
}

export type HidingReason = 'call-id' | 'call-uuid' | 'caller' | 'sibling'

const SAME_CALL_TIME = 10_000
/** Without a common id only legs that arrive together are one call: people do call again. */
const SAME_CALLER_TIME = 2000

/** The ringing call that a new leg belongs to, oldest first. */
export function findSameCall(
  leg: IncomingLeg,
  ringing: readonly RingingCall[],
  now = Date.now(),
): { call: ActiveCall; reason: HidingReason } | undefined {
  const age = (call: ActiveCall) => now - call.startTime.getTime()
  for (const { call, sipCallId } of ringing) {
    if (age(call) > SAME_CALL_TIME) continue
    if (sipCallId && sipCallId === leg.invitation.request.callId) return { call, reason: 'call-id' }
    if (call.callUuid && call.callUuid === leg.sipCallUuid) return { call, reason: 'call-uuid' }
  }
  const caller = digitsOf(leg.remoteNumber)
  const together = ringing.find(
    ({ call }) =>
      caller !== '' &&
      age(call) <= SAME_CALLER_TIME &&
      digitsOf(call.remoteNumber) === caller &&
      digitsOf(call.localNumber) === digitsOf(leg.localNumber),
  )
  return together && { call: together.call, reason: 'caller' }
}
