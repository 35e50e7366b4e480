import { MAIN_LINE, SUPPORT_LINE } from '../../canned/data/company.ts'
import { contactPhone } from '../../canned/data/contacts.ts'
import { legOf } from '../../canned/data/liveCalls.ts'
import type { CallLeg } from '../service/floor.ts'
import type { StandInService } from '../service/service.ts'
import { everyNow, later } from './pace.ts'
import type { CompanyPhones } from './phones.ts'

interface Talk {
  member: number
  customer: number
  line: string
  direction: 'inbound' | 'outbound'
}

const talks: Talk[] = [
  { member: 2, customer: 1, line: MAIN_LINE, direction: 'inbound' },
  { member: 3, customer: 2, line: SUPPORT_LINE, direction: 'outbound' },
  { member: 4, customer: 13, line: MAIN_LINE, direction: 'outbound' },
  { member: 5, customer: 11, line: SUPPORT_LINE, direction: 'inbound' },
  { member: 2, customer: 6, line: MAIN_LINE, direction: 'outbound' },
  { member: 3, customer: 14, line: SUPPORT_LINE, direction: 'inbound' },
]

/** Colleagues are on the phone: the team's board shows it, and the history keeps it with what was said. */
export function colleaguesCall(
  { directory, floor, history }: StandInService,
  phones: CompanyPhones | null,
): void {
  const running = new Map<number, CallLeg>()
  const tell = () => floor.setCalls([...running.values()])

  const start = ({ member, customer, line, direction }: Talk) => {
    if (running.has(member)) return
    const [peerNumber, { sipExtension, uuid }] = [contactPhone(customer), directory.member(member)]
    const startedAt = Date.now()
    const leg: CallLeg = {
      uuid: legOf(member),
      callUuid: crypto.randomUUID(),
      node: 'fs1',
      direction,
      state: 'ringing',
      callerNumber: direction === 'inbound' ? peerNumber : line,
      destinationNumber: direction === 'inbound' ? line : peerNumber,
      extension: sipExtension!,
      domain: directory.company.subdomain,
      createdAt: startedAt,
      answeredAt: null,
    }
    running.set(member, leg)
    tell()
    later(6, () => {
      running.set(member, { ...leg, state: 'answered', answeredAt: Date.now() })
      tell()
    })
    later(150, () => {
      running.delete(member)
      void phones?.endListening(leg.uuid)
      tell()
      const like = history.items.find(item => item.transcript && item.direction === direction)
      const { id } = history.addCall({
        ownerNumber: line,
        peerNumber,
        direction,
        duration: Math.round((Date.now() - startedAt) / 1000),
        [direction === 'inbound' ? 'answeredByUser' : 'originatedByUser']: uuid,
        recordingType: 'recording',
        recordingPath: `${leg.callUuid}.wav`,
      })
      later(10, () => history.addTranscript(id, like?.transcript))
    })
  }
  for (const talk of talks.slice(0, 2)) start(talk)
  everyNow(80, [...talks.slice(2), ...talks.slice(0, 2)], start)
}
