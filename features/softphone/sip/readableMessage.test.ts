import { expect, it } from 'vitest'
import { fromReadable, toReadable } from './readableMessage'

const message = (...lines: string[]) => lines.join('\r\n')
const sdp = 'v=0\r\nc=IN IP4 127.0.0.1\r\n'

it('reads callers who are named by a telephone number, and names them so in the answer', () => {
  const invite = message('INVITE sip:100@pbx SIP/2.0', 'From: "Ann" <tel:+12025550101;ext=5>;tag=a', '', '')
  const readable = toReadable(invite)
  expect(readable).toContain('<sip:+12025550101;ext=5@tel.invalid>;tag=a')
  expect(fromReadable(readable)).toBe(invite)
})

it('finds the session description among several parts', () => {
  const body = message(
    '--b1',
    'Content-Type: application/isup',
    '',
    'x',
    '--b1',
    'Content-Type: application/sdp',
    '',
    `${sdp}--b1--`,
    '',
  )
  const invite = message(
    'INVITE sip:100@pbx SIP/2.0',
    'Content-Type: multipart/mixed;boundary=b1',
    `Content-Length: ${body.length}`,
    '',
    body,
  )
  expect(toReadable(invite)).toBe(
    message(
      'INVITE sip:100@pbx SIP/2.0',
      'Content-Type: application/sdp',
      `Content-Length: ${sdp.length}`,
      '',
      sdp,
    ),
  )
})

it.each([
  [['SHA-256', 'MD5'], ['MD5']],
  [['SHA-256', ''], ['']],
  [['MD5-sess', 'MD5', 'SHA-512-256'], ['MD5']],
  // Nothing that works: the stack tells why.
  [['SHA-256'], ['SHA-256']],
])('of the password challenges %j it keeps %j', (offered, kept) => {
  const challenges = (kinds: string[]) =>
    kinds.map(kind => `WWW-Authenticate: Digest realm="pbx", nonce="n"${kind && `, algorithm=${kind}`}`)
  expect(toReadable(message('SIP/2.0 401 Unauthorized', ...challenges(offered), '', ''))).toBe(
    message('SIP/2.0 401 Unauthorized', ...challenges(kept), '', ''),
  )
})
