import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { UdpRetransmission } from './udpRetransmission'

const message = (firstLine: string, cseq: string, branch = 'z9hG4bK1') =>
  `${firstLine}\r\nVia: SIP/2.0/UDP a.invalid;rport;branch=${branch}\r\nVia: SIP/2.0/UDP b;branch=other\r\nCSeq: 7 ${cseq}\r\n\r\n`
const request = (method: string, branch?: string) => message(`${method} sip:a SIP/2.0`, method, branch)
const answer = (status: number, method: string, branch?: string) =>
  message(`SIP/2.0 ${status} Text`, method, branch)

let repeated: number[]
let retransmission: UdpRetransmission

beforeEach(() => {
  vi.useFakeTimers()
  const start = Date.now()
  repeated = []
  retransmission = new UdpRetransmission(() => repeated.push((Date.now() - start) / 1000))
})
afterEach(() => vi.useRealTimers())

it.each([
  ['INVITE', request('INVITE'), [0.5, 1.5, 3.5, 7.5, 15.5, 31.5]],
  ['REGISTER', request('REGISTER'), [0.5, 1.5, 3.5, 7.5, 11.5, 15.5, 19.5, 23.5, 27.5, 31.5]],
  ['a refused call', answer(486, 'INVITE'), [0.5, 1.5, 3.5, 7.5, 11.5, 15.5, 19.5, 23.5, 27.5, 31.5]],
  ['an answered call, which the stack repeats', answer(200, 'INVITE'), []],
  ['an answer to any other request', answer(481, 'BYE'), []],
  ['ACK', request('ACK'), []],
])('%s without an answer', (_, sent, seconds) => {
  retransmission.sent(sent)
  vi.advanceTimersByTime(100_000)
  expect(repeated).toEqual(seconds)
})

describe('repeating ends', () => {
  it.each([
    ['INVITE', request('INVITE'), answer(100, 'INVITE'), true],
    ['BYE', request('BYE'), answer(200, 'BYE'), true],
    ['BYE', request('BYE'), answer(100, 'BYE'), false],
    ['BYE', request('BYE'), answer(200, 'BYE', 'z9hG4bK2'), false],
    ['CANCEL', request('CANCEL'), answer(487, 'INVITE'), false],
    ['a refused call', answer(486, 'INVITE'), request('ACK'), true],
    ['a refused call', answer(486, 'INVITE'), request('INVITE'), false],
  ])('%s: %#', (_, sent, received, ends) => {
    retransmission.sent(sent)
    retransmission.received(received)
    vi.advanceTimersByTime(500)
    expect(repeated).toEqual(ends ? [] : [0.5])
  })
})

it('shows the stack an answer once, and confirms a repeated refusal in its place', () => {
  const confirmed: string[] = []
  retransmission = new UdpRetransmission(text => confirmed.push(text))
  const refusal = answer(407, 'INVITE')
  expect(retransmission.received(answer(100, 'INVITE'))).toBe(true)
  expect(retransmission.received(refusal)).toBe(true)
  retransmission.sent(request('ACK'))
  expect(retransmission.received(refusal)).toBe(false)
  expect(confirmed).toEqual([request('ACK')])

  expect(retransmission.received(answer(401, 'REGISTER'))).toBe(true)
  expect(retransmission.received(answer(401, 'REGISTER'))).toBe(false)
  // The stack itself confirms an accepted call, each time.
  const accepted = answer(200, 'INVITE', 'z9hG4bK2')
  expect([retransmission.received(accepted), retransmission.received(accepted)]).toEqual([true, true])
})
