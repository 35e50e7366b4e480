export type Direction = 'sendrecv' | 'sendonly' | 'recvonly' | 'inactive'

export interface Codec {
  payloadType: number
  /** In upper case. */
  name: string
  clockRate: number
  channels: number
}

/** What the relay needs to know of the other side's audio. */
export interface ParsedSdp {
  address: string | null
  port: number | null
  profile: string
  payloadTypes: readonly number[]
  codecs: readonly Codec[]
  ptime: number | null
  direction: Direction
}

export interface MediaCodecs {
  audio: Codec
  /** Telephone events, when the other side takes them. */
  dtmf: Codec | undefined
}

/** Best first. Each is one that the page speaks too, so no packet ever needs recoding. */
const CODEC_PREFERENCE = ['PCMU', 'PCMA', 'OPUS', 'G722']
const DTMF_CODEC = 'TELEPHONE-EVENT'

/** Payload types that an SDP may list without saying what they are. */
const STATIC_CODECS: readonly Codec[] = [
  { payloadType: 0, name: 'PCMU', clockRate: 8000, channels: 1 },
  { payloadType: 8, name: 'PCMA', clockRate: 8000, channels: 1 },
  { payloadType: 9, name: 'G722', clockRate: 8000, channels: 1 },
]

/** What the relay offers before it knows the other side. */
export const OFFERED_CODECS: readonly Codec[] = [
  ...STATIC_CODECS.slice(0, 2),
  { payloadType: 101, name: DTMF_CODEC, clockRate: 8000, channels: 1 },
]

export function parseSdp(sdp: string): ParsedSdp {
  let section: 'session' | 'audio' | 'other' = 'session'
  let address: string | null = null
  let port: number | null = null
  let profile = ''
  let payloadTypes: number[] = []
  const codecs: Codec[] = []
  let ptime: number | null = null
  let direction: Direction = 'sendrecv'

  for (const line of sdp.split(/\r?\n/)) {
    if (line.startsWith('m=')) {
      const audio = /^m=audio (\d+)\S* ([A-Z/]+) (.+)$/.exec(line)
      section = audio ? 'audio' : 'other'
      if (!audio) continue
      // One that does not exist counts as none: each packet sent there would throw.
      port = Number(audio[1]) <= 65_535 ? Number(audio[1]) : null
      profile = audio[2]!
      payloadTypes = audio[3]!.trim().split(/\s+/).map(Number)
      continue
    }
    if (section !== 'other') address = /^c=IN IP4 (\d+\.\d+\.\d+\.\d+)/.exec(line)?.[1] ?? address
    if (section !== 'audio') continue

    const codec = /^a=rtpmap:(\d+) ([^/]+)\/(\d+)(?:\/(\d+))?/.exec(line)
    if (codec) {
      codecs.push({
        payloadType: Number(codec[1]),
        name: codec[2]!.toUpperCase(),
        clockRate: Number(codec[3]),
        channels: Number(codec[4] ?? 1),
      })
    }
    const time = /^a=ptime:(\d+)/.exec(line)
    if (time) ptime = Number(time[1])
    const way = /^a=(sendrecv|sendonly|recvonly|inactive)/.exec(line)
    if (way) direction = way[1] as Direction
  }

  const unnamed = STATIC_CODECS.filter(
    known =>
      payloadTypes.includes(known.payloadType) && !codecs.some(c => c.payloadType === known.payloadType),
  )
  codecs.push(
    ...unnamed.sort((a, b) => payloadTypes.indexOf(a.payloadType) - payloadTypes.indexOf(b.payloadType)),
  )
  return { address, port, profile, payloadTypes, codecs, ptime, direction }
}

/** The other side's own order of codecs plays no part. */
export function selectCodec({ codecs }: ParsedSdp): MediaCodecs | undefined {
  for (const name of CODEC_PREFERENCE) {
    const audio = codecs.find(codec => codec.name === name)
    if (audio) return { audio, dtmf: codecs.find(codec => codec.name === DTMF_CODEC) }
  }
  return undefined
}

export function buildSdp(
  address: string,
  port: number,
  codecs: readonly Codec[],
  direction: Direction = 'sendrecv',
): string {
  const now = Date.now()
  const lines = [
    'v=0',
    `o=- ${now} ${now} IN IP4 ${address}`,
    's=marnu-relay',
    `c=IN IP4 ${address}`,
    't=0 0',
    `m=audio ${port} RTP/AVP ${codecs.map(codec => codec.payloadType).join(' ')}`,
    ...codecs.flatMap(describeCodec),
    'a=ptime:20',
    `a=${direction}`,
  ]
  return lines.map(line => `${line}\r\n`).join('')
}

function describeCodec({ payloadType, name, clockRate, channels }: Codec): string[] {
  if (name === DTMF_CODEC) {
    return [`a=rtpmap:${payloadType} telephone-event/${clockRate}`, `a=fmtp:${payloadType} 0-16`]
  }
  return [`a=rtpmap:${payloadType} ${name}/${clockRate}${channels > 1 ? `/${channels}` : ''}`]
}

/** How an offer of that direction is answered. */
export function mirrorDirection(direction: Direction): Direction {
  if (direction === 'sendonly') return 'recvonly'
  if (direction === 'recvonly') return 'sendonly'
  return direction
}
