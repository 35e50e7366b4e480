import { MAIN_LINE, SUPPORT_LINE } from '../../canned/data/company.ts'
import { contactPhone } from '../../canned/data/contacts.ts'
import type { StandInService } from '../service/service.ts'
import { everyNow, later } from './pace.ts'
import type { CompanyPhones } from './phones.ts'

const digits = (number: unknown) => String(number).replace(/\D/g, '')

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

export function customersText({ history, traffic }: StandInService): void {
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

/** Customers call the main line. Afterwards the history has the call, also one that nobody took. */
export function customersCall({ directory, history, traffic }: StandInService, phones: CompanyPhones): void {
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
