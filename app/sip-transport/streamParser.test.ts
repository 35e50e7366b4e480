import { afterEach, expect, it, vi } from 'vitest'
import { createStreamParser } from './streamParser'

afterEach(() => vi.restoreAllMocks())

const invite = 'INVITE sip:a SIP/2.0\r\nTo: Zoë\r\ncontent-length :5\r\n\r\nZoë.'
const info = 'INFO sip:a SIP/2.0\r\nl: 3\r\n\r\nabc'
const ok = 'SIP/2.0 200 OK\r\nCSeq: 1 BYE\r\n\r\n'

/** What comes out when the bytes arrive in pieces of the given sizes, the rest in one. */
function parse(text: string, ...sizes: number[]): string[] {
  const messages: string[] = []
  const read = createStreamParser(message => messages.push(message))
  let bytes = Buffer.from(text)
  for (const size of sizes) {
    read(bytes.subarray(0, size))
    bytes = bytes.subarray(size)
  }
  read(bytes)
  return messages
}

it.each([
  ['two whole messages in one read', invite + info, [invite, info]],
  ['a message without a length ends at its blank line', ok + info, [ok, info]],
  ['line breaks between messages', `\r\n\r\n${ok}\r\n\r\n\r\n${info}\r\n`, [ok, info]],
  ['nothing but a keep-alive', '\r\n\r\n', []],
  ['a body that is still missing a byte', invite.slice(0, -1), []],
])('%s', (_, text, messages) => expect(parse(text)).toEqual(messages))

it('delivers the same wherever a read ends, inside a letter or a line break too', () => {
  const text = `\r\n\r\n${invite}\r\n${info}${ok}`
  for (let cut = 1; cut < Buffer.byteLength(text); cut++) {
    expect(parse(text, cut)).toEqual([invite, info, ok])
  }
  expect(parse(text, ...Array(Buffer.byteLength(text)).fill(1))).toEqual([invite, info, ok])
})

it('copies a large body that arrives in many reads no more than four times', () => {
  let copied = 0
  const { concat } = Buffer
  vi.spyOn(Buffer, 'concat').mockImplementation((chunks, size) => {
    const whole = concat(chunks, size)
    copied += whole.length
    return whole
  })
  const megabyte = 1_000_000
  const text = `MESSAGE sip:a SIP/2.0\r\nContent-Length: ${megabyte}\r\n\r\n${'x'.repeat(megabyte)}`
  expect(parse(text, ...Array(1000).fill(1000))).toEqual([text])
  expect(copied).toBeLessThanOrEqual(4 * megabyte)
})
