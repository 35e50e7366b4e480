import { Buffer } from 'node:buffer'

const PACKET_TIME = 20
const SAMPLES = 160
/** Above what a silent line carries, below any tone of the tests. */
const LOUD = 1000

/** The sound of one end of a call: sends a tone as mu-law RTP and listens to what comes back. */
export class Sound {
  /** Telephone events received, in order. */
  digits = ''
  /** Packets of sound received, silent ones included. */
  received = 0
  private lastLoud = Number.NEGATIVE_INFINITY
  private timer: NodeJS.Timeout | undefined
  private lastEvent = -1

  /** Whether a voice came in just now. */
  get isHearing(): boolean {
    return performance.now() - this.lastLoud < 300
  }

  speak(send: (packet: Buffer) => void, frequency = 440): void {
    this.fallSilent()
    const ssrc = Math.floor(Math.random() * 2 ** 32)
    const started = performance.now()
    let count = 0
    // Timers are late under load; what is due goes out together then.
    this.timer = setInterval(() => {
      for (; count * PACKET_TIME < performance.now() - started; count++) {
        send(tonePacket(count, ssrc, frequency))
      }
    }, PACKET_TIME)
  }

  fallSilent(): void {
    clearInterval(this.timer)
  }

  hear(packet: Buffer): void {
    const type = packet[1]! & 0x7f
    const payload = packet.subarray(12)
    if (type === 0) {
      this.received++
      if (payload.some(byte => Math.abs(fromMulaw(byte)) > LOUD)) this.lastLoud = performance.now()
    } else if (type === 101 || type === 126 || type === 110) {
      // An event comes in many packets with the timestamp of its beginning.
      const begin = packet.readUInt32BE(4)
      if (begin !== this.lastEvent) this.digits += '0123456789*#ABCD'[payload[0]!]
      this.lastEvent = begin
    }
  }
}

function tonePacket(count: number, ssrc: number, frequency: number): Buffer {
  const packet = Buffer.alloc(12 + SAMPLES)
  packet[0] = 0x80
  packet.writeUInt16BE(count & 0xffff, 2)
  packet.writeUInt32BE((count * SAMPLES) >>> 0, 4)
  packet.writeUInt32BE(ssrc, 8)
  for (let i = 0; i < SAMPLES; i++) {
    const time = (count * SAMPLES + i) / 8000
    packet[12 + i] = toMulaw(Math.round(10_000 * Math.sin(2 * Math.PI * frequency * time)))
  }
  return packet
}

function toMulaw(sample: number): number {
  const sign = sample < 0 ? 0x80 : 0
  const magnitude = Math.min(Math.abs(sample), 32_635) + 132
  const exponent = Math.floor(Math.log2(magnitude)) - 7
  return ~(sign | (exponent << 4) | ((magnitude >> (exponent + 3)) & 0x0f)) & 0xff
}

function fromMulaw(byte: number): number {
  const value = ~byte & 0xff
  const magnitude = ((((value & 0x0f) << 3) + 132) << ((value & 0x70) >> 4)) - 132
  return value & 0x80 ? -magnitude : magnitude
}
