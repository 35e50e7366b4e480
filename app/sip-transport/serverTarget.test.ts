import { expect, it } from 'vitest'
import { parseServer } from './serverTarget'

it.each([
  ['udp://pbx.example:45679', { scheme: 'udp', host: 'pbx.example', port: 45679 }],
  ['sip://pbx.example:45679', { scheme: 'udp', host: 'pbx.example', port: 45679 }],
  ['SIPS://pbx.example:15061', { scheme: 'tls', host: 'pbx.example', port: 15061 }],
  ['wss://pbx.example', { scheme: 'wss', host: 'pbx.example', port: 443 }],
  ['ws://pbx.example/socket?a=1', { scheme: 'ws', host: 'pbx.example', port: 80 }],
  ['udp://[2001:db8::7]:45679', { scheme: 'udp', host: '2001:db8::7', port: 45679 }],
  ['quic://pbx.example:1', { scheme: 'quic', host: 'pbx.example', port: 1 }],
  ['udp://pbx.example', undefined],
  ['tls://pbx.example/:15061', undefined],
  ['udp://[2001:db8::7:45679', undefined],
  ['pbx.example:45679', undefined],
])('%s', (server, target) => expect(parseServer(server)).toEqual(target))
