import { shallow } from 'zustand/shallow'
import type { User } from '@/core/services/records'
import { formatPhoneNumber } from '@/core/text/phoneText'
import { userDisplayName } from '@/core/text/text'
import type { Directory } from '@/features/directory/directory'
import { EAVESDROP_FEATURE_CODE } from '@/features/softphone/monitorModes'
import type { ActiveCallLeg } from './activeCallsMonitorStore'

/** A member's part in a live call, or the call itself when no member takes part. */
export interface LiveCallRow {
  /** Of the leg that joining targets. */
  uuid: string
  member: User | null
  /** Number or extension at the other end, as the member sees it. */
  peer: string
  peerMember: User | null
  extension: string
  /** Direction and numbers are those of the call's first leg. */
  direction: 'inbound' | 'outbound'
  callerNumber: string
  destinationNumber: string
  state: 'answered' | 'ringing'
  answeredAt: number | null
  createdAt: number
}

/** The calls in progress: answered ones first, the longest on top. */
export function liveCallRowsOf(legs: readonly ActiveCallLeg[], directory: Directory): LiveCallRow[] {
  const { byUuid, byExtension } = directory
  const memberOf = ({ userUuid, extension }: ActiveCallLeg) =>
    (userUuid && byUuid.get(userUuid)) || byExtension.get(extension) || null

  function toRow(leg: ActiveCallLeg, first: ActiveCallLeg): LiveCallRow {
    const { direction, callerNumber, destinationNumber, createdAt } = first
    const ends = [callerNumber, destinationNumber] as const
    const [near, far] = direction === 'outbound' ? ends : ends.toReversed()
    const peer = (leg.extension && leg.extension === far ? near : far) ?? ''
    return {
      uuid: leg.uuid,
      member: memberOf(leg),
      peer,
      peerMember: byExtension.get(peer) ?? null,
      extension: leg.extension,
      direction,
      callerNumber,
      destinationNumber,
      state: leg.state,
      answeredAt: leg.answeredAt,
      createdAt,
    }
  }

  const calls = Map.groupBy(
    legs.filter(leg => !isMonitorLeg(leg)),
    leg => leg.callUuid || leg.uuid,
  )
  const rows = [...calls.values()].flatMap(call => {
    const first = call.reduce((earliest, leg) => (leg.createdAt < earliest.createdAt ? leg : earliest))
    const members = call.filter(memberOf)
    return (members.length > 0 ? members : [first]).map(leg => toRow(leg, first))
  })
  const isRinging = (row: LiveCallRow) => Number(row.state !== 'answered')
  const since = (row: LiveCallRow) => row.answeredAt ?? row.createdAt
  return rows.sort((a, b) => isRinging(a) - isRinging(b) || since(a) - since(b))
}

/** Somebody listens in on another call: that is none of its own. */
function isMonitorLeg({ callerNumber, destinationNumber }: ActiveCallLeg): boolean {
  return [callerNumber, destinationNumber].some(number => number.startsWith(EAVESDROP_FEATURE_CODE))
}

export function peerLabelOf({ peer, peerMember }: LiveCallRow): string {
  return peerMember ? userDisplayName(peerMember) : formatPhoneNumber(peer)
}

type LineProps = { call: LiveCallRow | null }

/** For `memo`: every snapshot brings new records, but few with other values. */
export function isSameLine<Props extends LineProps>(before: Props, after: Props): boolean {
  return shallow(before.call, after.call) && shallow({ ...before, call: null }, { ...after, call: null })
}
