import { expect, it } from 'vitest'
import { buildSdp, parseSdp, selectCodec } from './sdp'

const offer = (...lines: string[]) => ['v=0', 'c=IN IP4 203.0.113.5', 't=0 0', ...lines, ''].join('\r\n')

it.each([
  [
    'static types without names',
    ['m=audio 4000 RTP/AVP 9 0 8 101', 'a=rtpmap:101 telephone-event/8000'],
    ['TELEPHONE-EVENT', 'G722', 'PCMU', 'PCMA'],
    'm=audio 7000 RTP/AVP 0 101|a=rtpmap:0 PCMU/8000|a=rtpmap:101 telephone-event/8000|a=fmtp:101 0-16',
  ],
  [
    'Opus alone',
    ['m=audio 4000 RTP/AVP 96', 'a=rtpmap:96 opus/48000/2'],
    ['OPUS'],
    'm=audio 7000 RTP/AVP 96|a=rtpmap:96 OPUS/48000/2',
  ],
  ['nothing in common', ['m=audio 4000 RTP/AVP 18', 'a=rtpmap:18 G729/8000'], ['G729'], undefined],
])('answers an offer of %s', (_, lines, names, answer) => {
  const remote = parseSdp(offer(...lines))
  expect(remote.codecs.map(({ name }) => name)).toEqual(names)
  const codecs = selectCodec(remote)
  const sdp =
    codecs && buildSdp('198.51.100.7', 7000, codecs.dtmf ? [codecs.audio, codecs.dtmf] : [codecs.audio])
  expect(sdp?.split('\r\n').slice(5).join('|')).toBe(answer && `${answer}|a=ptime:20|a=sendrecv|`)
})

it.each([
  [
    'its own address before that of the session',
    ['m=audio 4000 RTP/AVP 0', 'c=IN IP4 203.0.113.9', 'a=sendonly'],
    '203.0.113.9',
    'sendonly',
  ],
  [
    'nothing of a video beside it',
    ['m=audio 4000 RTP/AVP 0', 'm=video 4002 RTP/AVP 99', 'c=IN IP4 203.0.113.9', 'a=inactive'],
    '203.0.113.5',
    'sendrecv',
  ],
])('reads of the audio %s', (_, lines, address, direction) => {
  expect(parseSdp(offer(...lines))).toMatchObject({ address, port: 4000, direction })
})

it('finds no address where there is IPv6 alone, and no port that cannot be', () => {
  expect(parseSdp('c=IN IP6 2001:db8::1\nm=audio 65536 RTP/AVP 0')).toMatchObject({
    address: null,
    port: null,
  })
})
