import { MAIN_LINE, SUPPORT_LINE } from '../../canned/data/company.ts'
import { contactPhone } from '../../canned/data/contacts.ts'
import { legOf } from '../../canned/data/liveCalls.ts'
import type { CallLeg } from '../service/floor.ts'
import type { StandInService } from '../service/service.ts'
import type { CompanyPhones } from './phones.ts'

/** What goes on by itself while somebody tries the program. Each subject adds a line; tests stay silent. */
const habits = [colleaguesAreThere, customersText, colleaguesChat, colleaguesCall]

export function live(service: StandInService, phones: CompanyPhones | null): void {
  for (const habit of habits) habit(service)
  if (phones) customersCall(service, phones)
}

/** After so many seconds, give or take a third. */
export function later(seconds: number, work: () => void): void {
  setTimeout(work, seconds * (700 + 600 * Math.random())).unref()
}

const digits = (number: unknown) => String(number).replace(/\D/g, '')

/** Again and again, through all of the list before anything comes twice. */
export function everyNow<T>(seconds: number, list: readonly T[], work: (entry: T) => void): void {
  let round = 0
  const next = () => {
    work(list[round++ % list.length]!)
    later(seconds, next)
  }
  // Whoever has just started the program waits less long.
  later(seconds / 4, next)
}

function colleaguesAreThere({ directory, floor }: StandInService): void {
  const statuses = { 2: 'online', 3: 'online', 4: 'online', 5: 'away', 6: 'dnd' }
  for (const [id, status] of Object.entries(statuses))
    floor.setStatus(directory.member(Number(id)).uuid, status)
  const changes = [
    [5, 'online'],
    [4, 'away'],
    [7, 'online'],
    [4, 'online'],
    [6, 'online'],
    [7, 'offline'],
    [5, 'away'],
    [6, 'dnd'],
  ] as const
  everyNow(100, changes, ([id, status]) => floor.setStatus(directory.member(id).uuid, status))
}

const texts: [contact: number, line: string, message: string][] = [
  [8, MAIN_LINE, 'Could you send me the price list for the standing desks as well?'],
  [1, MAIN_LINE, 'The contract just arrived, thank you! I will sign it after lunch.'],
  [15, SUPPORT_LINE, 'The missing shelf board is here. That was quick!'],
  [7, MAIN_LINE, 'One more thing: do the chairs come with felt pads?'],
  [4, MAIN_LINE, 'Are you open on Saturday? I would like to try a few tables.'],
  [12, MAIN_LINE, 'The drawings for the lobby are in your mail. Call me when you have had a look.'],
  [10, SUPPORT_LINE, 'Our delivery is at the wrong door. Can somebody call the driver?'],
  [5, MAIN_LINE, 'We have a budget for two more classrooms. When could you measure them?'],
  [9, SUPPORT_LINE, 'Counter is up in Boston, pictures follow tonight.'],
  [2, MAIN_LINE, 'Is the waiting room still on for Thursday at 9?'],
]

const replies: [about: RegExp, ...replies: string[]][] = [
  [/\b(thanks|thank you)\b/i, 'You are welcome. Talk soon!', 'Any time!'],
  [/\b(price|quote|offer|discount|cost)/i, 'That sounds fair. Could you put it in writing?'],
  [
    /\b(today|tomorrow|monday|tuesday|wednesday|thursday|friday|o'clock|[ap]m)\b/i,
    'That works for us, see you then.',
  ],
  [
    /\?\s*$/,
    'Yes, please.',
    'Let me ask my team, I will come back to you in an hour.',
    'I think so. Can you call me?',
  ],
  [/(?:)/, 'Great, thanks for letting me know.', 'Perfect, that helps a lot.', 'Got it, thank you!'],
]

function customersText({ history, traffic }: StandInService): void {
  everyNow(110, texts, ([contact, ownerNumber, message]) => {
    history.receiveSms({ ownerNumber, peerNumber: contactPhone(contact), message })
  })

  let round = 0
  for (const provider of ['telnyx', 'sinch']) {
    traffic.on(`POST /send-sms-${provider}`, ({ body: { from, to, text = '' } }) => {
      const [, ...fitting] = replies.find(([about]) => about.test(text))!
      const message = fitting[round++ % fitting.length]!
      later(12, () => history.receiveSms({ ownerNumber: digits(from), peerNumber: digits(to), message }))
    })
  }
}

const chatter: [member: number, channel: string, text: string][] = [
  [2, 'sales', 'Summit Row just asked for 24 more chairs. Who has the green ones in stock?'],
  [4, 'sales', 'I have them on my list, the warehouse confirms by three.'],
  [5, 'general', 'Coffee machine on the second floor works again.'],
  [3, 'support', 'Two calls about the order page this morning. Is something slow?'],
  [7, 'support', 'It was the backup. Should be fine now.'],
  [6, 'random', 'There is cake in the kitchen!'],
  [2, 'general', 'The showroom closes an hour earlier on Friday, please tell your customers.'],
]

const chatReplies = [
  'On it!',
  'Sure, give me five minutes.',
  'Good idea. Shall we talk after lunch?',
  'Done.',
  'Thanks for the heads-up!',
]

function colleaguesChat({ chat, directory, sockets, traffic }: StandInService): void {
  everyNow(150, chatter, ([member, channel, text]) => chat.say(directory.member(member), channel, text))

  let round = 0
  traffic.on('POST /api/messages', ({ user, body }) => {
    const room = chat.room(String(body.roomId).split('/').at(-1)!)
    const colleague = directory.members.find(({ uuid }) => uuid !== user && chat.members(room).includes(uuid))
    // In a channel not everything is for everybody to answer.
    if (!colleague || (room.type !== 'direct' && Math.random() < 0.5)) return
    later(3, () => {
      sockets.chat.send('typing', { roomId: room.id, userUuid: colleague.uuid }, [user!])
      later(3, () => chat.say(colleague, room, chatReplies[round++ % chatReplies.length]!))
    })
  })
}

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
function colleaguesCall({ directory, floor, history }: StandInService): void {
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

/** Customers call the main line. Afterwards the history has the call, also one that nobody took. */
function customersCall({ directory, history, traffic }: StandInService, phones: CompanyPhones): void {
  // What the program said of the last answered call with a number.
  const reports = new Map<string, { localNumber: string; userUuid: string }>()
  traffic.on('POST /calls', ({ body: { data } }) => reports.set(digits(data.remoteNumber), data))

  void phones.follow(({ direction, peer, seconds }) => {
    const isCustomer = /^\d{11}$/.test(peer)
    if (!isCustomer) return
    const { localNumber = '', userUuid = null } = (seconds > 0 && reports.get(peer)) || {}
    history.addCall({
      ownerNumber:
        directory.numbers.find(({ number }) => number === digits(localNumber))?.number ?? MAIN_LINE,
      peerNumber: peer,
      direction,
      duration: seconds,
      [direction === 'inbound' ? 'answeredByUser' : 'originatedByUser']: userUuid,
    })
  })
  everyNow(420, [2, 7, 10, 3, 12], customer => void phones.call(contactPhone(customer)))
}
