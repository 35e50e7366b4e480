import { expect, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { bench } from '@/test/bench'
import { PcmCapture } from './pcmCapture'
import { RealtimeTranscriptSession } from './realtimeTranscriptSession'

const MINUTE = 60_000

/** The speech service's end of a connection. */
class Socket {
  static readonly OPEN = 1
  static readonly opened: Socket[] = []
  readyState = 0
  readonly frames: { audio_base_64: string }[] = []
  onopen?: () => void
  onclose?: (event: object) => void

  constructor() {
    Socket.opened.push(this)
  }
  open() {
    this.readyState = Socket.OPEN
    this.onopen?.()
  }
  send(text: string) {
    this.frames.push(JSON.parse(text))
  }
  close() {
    this.readyState = 3
    this.onclose?.({})
  }
  get bytes() {
    return this.frames.reduce((sum, frame) => sum + atob(frame.audio_base_64).length, 0)
  }
}

async function connect() {
  vi.stubGlobal('WebSocket', Socket)
  vi.stubGlobal('fetch', async () => Response.json({ token: 'once' }))
  const session = new RealtimeTranscriptSession({ apiKey: 'key', language: 'auto', sampleRate: 16_000 }, {})
  await session.connect()
  vi.unstubAllGlobals()
  return { session, socket: Socket.opened.at(-1)! }
}

/** What somebody says for that time, as the phone captures it from a call. */
async function capture(time: number, onChunk: (samples: ArrayBuffer) => void): Promise<void> {
  // A browser plays and captures nothing before the first click.
  await userEvent.click(document.body)
  const context = new AudioContext()
  const voice = new OscillatorNode(context)
  const call = new MediaStreamAudioDestinationNode(context)
  voice.connect(call)
  voice.start()
  const capture = new PcmCapture({ stream: call.stream, onChunk })
  expect(await capture.start()).toBe(16_000)
  await new Promise(resolve => setTimeout(resolve, time))
  capture.stop()
  await context.close()
}

bench('frames in which a minute of sound leaves the page, none of it lost', 620, async () => {
  const { session, socket } = await connect()
  socket.open()
  let captured = 0
  await capture(MINUTE, samples => {
    captured += samples.byteLength
    session.send(samples)
  })
  session.stop()
  // Where nothing waits at the end, 20 ms of silence carry the last word.
  expect([captured, captured + 640]).toContain(socket.bytes)
  // A busy machine may lose a little before it is captured.
  expect(captured / (32 * MINUTE)).toBeGreaterThan(0.95)
  expect(socket.frames.length).toBeGreaterThanOrEqual(250)
  return socket.frames.length
})

bench('bytes of sound that are kept while there is no connection', 160_000, async () => {
  const { session, socket } = await connect()
  for (let i = 0; i < 600; i++) session.send(new ArrayBuffer(3200))
  socket.open()
  session.close()
  return socket.bytes
})
