import { expect, it } from 'vitest'
import { withoutLoopback } from './webDescriptionHandler'

const own = 'a=candidate:1 1 udp 2122260224 127.0.0.1 5000 typ host\r\n'
const wifi = 'a=candidate:2 1 udp 2122194688 10.1.0.2 5002 typ host\r\n'
const tcp = 'a=candidate:3 1 tcp 1518280448 127.0.0.1 9 typ host tcptype active\r\n'
const describe = (port: number, address: string, ...ways: string[]) =>
  `v=0\r\nm=audio ${port} UDP/TLS/RTP/SAVPF 111\r\nc=IN IP4 ${address}\r\n${ways.join('')}a=mid:0\r\n`

it.each([
  [
    'an address of its own network',
    describe(5000, '127.0.0.1', own, wifi, tcp),
    describe(5002, '10.1.0.2', wifi),
  ],
  ['its public address', describe(6000, '203.0.113.7', own, wifi), describe(6000, '203.0.113.7', wifi)],
  [
    'loopback where there is nothing else',
    describe(5000, '127.0.0.1', own),
    describe(5000, '127.0.0.1', own),
  ],
])('tells the PBX %s', (_, sdp, told) => expect(withoutLoopback(sdp)).toBe(told))
