import { MAIN_LINE, MOCK_COMPANY, SUPPORT_LINE } from './company.ts'
import { contactPhone } from './contacts.ts'
import { UNKNOWN_CALLER } from './history.ts'
import { MOCK_TEAM } from './team.ts'

/** Uuid of a member's own leg of a call. */
export const legOf = (member: number) => `mock-leg-${MOCK_TEAM[member - 1]!.firstName.toLowerCase()}`

type Row = [
  uuid: string,
  call: string,
  direction: 'inbound' | 'outbound',
  caller: string,
  destination: string,
  extension: string,
  created: number,
  /** Absent while it rings. */
  answered?: number,
]

const rows: Row[] = [
  ['mock-trunk-a', 'mock-call-a', 'inbound', contactPhone(1), MAIN_LINE, MAIN_LINE, 251, 251],
  [legOf(2), 'mock-call-a', 'inbound', contactPhone(1), MAIN_LINE, '1002', 250, 244],
  [legOf(3), 'mock-call-b', 'outbound', SUPPORT_LINE, contactPhone(2), '1003', 65, 58],
  ['mock-trunk-c', 'mock-call-c', 'inbound', UNKNOWN_CALLER, MAIN_LINE, MAIN_LINE, 5, 5],
  [legOf(4), 'mock-call-c', 'inbound', UNKNOWN_CALLER, MAIN_LINE, '1004', 4],
  [legOf(5), 'mock-call-d', 'outbound', '1005', '1006', '1005', 130, 126],
  [legOf(6), 'mock-call-d', 'outbound', '1005', '1006', '1006', 129, 126],
  ['mock-eaves', 'mock-eaves', 'outbound', '1001', `*33${legOf(2)}`, '1001', 30, 30],
]

/** The company's calls in progress, as the PBX would report them now. */
export function mockCallLegs() {
  const secondsAgo = (seconds: number) => Date.now() - seconds * 1000
  return rows.map(([uuid, callUuid, direction, caller, destination, extension, created, answered]) => ({
    uuid,
    callUuid,
    node: 'fs1',
    direction,
    state: answered === undefined ? ('ringing' as const) : ('answered' as const),
    callerNumber: caller,
    destinationNumber: destination,
    extension,
    domain: MOCK_COMPANY.subdomain,
    createdAt: secondsAgo(created),
    answeredAt: answered === undefined ? null : secondsAgo(answered),
  }))
}
