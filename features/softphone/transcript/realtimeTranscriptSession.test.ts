import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { RealtimeTranscriptSession } from './realtimeTranscriptSession'

interface Frame {
  audio_base_64: string
  commit: boolean
  sample_rate: number
}

/** The service's end of the connection, which opens when the test says so. */
class FakeSocket {
  static readonly OPEN = 1
  static last: FakeSocket | undefined
  readyState = 0
  frames: Frame[] = []
  onopen?: () => void
  onmessage?: (event: { data: string }) => void
  onclose?: (event: { code: number; reason: string; wasClean: boolean }) => void

  constructor() {
    FakeSocket.last = this
  }
  send(text: string) {
    this.frames.push(JSON.parse(text))
  }
  close(code: number, reason: string) {
    this.readyState = 3
    this.onclose?.({ code, reason, wasClean: true })
  }
  open() {
    this.readyState = 1
    this.onopen?.()
  }
  say(message_type: string, members = {}) {
    this.onmessage?.({ data: JSON.stringify({ message_type, ...members }) })
  }
}

const sound = (frames: readonly Frame[]) =>
  Buffer.concat(frames.map(({ audio_base_64 }) => Buffer.from(audio_base_64, 'base64')))

beforeEach(() => {
  FakeSocket.last = undefined
  vi.useFakeTimers()
  vi.stubGlobal('WebSocket', FakeSocket)
  vi.stubGlobal('fetch', async () => Response.json({ token: 'once' }))
})
afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

async function connect(sampleRate = 16_000) {
  const ends: unknown[] = []
  const errors: unknown[] = []
  const session = new RealtimeTranscriptSession(
    { apiKey: 'key', language: 'auto', sampleRate },
    { onClose: end => ends.push(end), onError: error => errors.push(error) },
  )
  await session.connect()
  return { session, socket: FakeSocket.last!, ends, errors }
}

/** A tenth of a second, each sample telling its place. */
const chunk = (number: number) => Int16Array.from({ length: 1600 }, (_, i) => number * 1600 + i).buffer

it('sends a minute of sound whole, in order and in few frames', async () => {
  const { session, socket } = await connect()
  socket.open()
  const sent: Buffer[] = []
  for (let i = 0; i < 600; i++) {
    sent.push(Buffer.from(chunk(i)))
    session.send(chunk(i))
    await vi.advanceTimersByTimeAsync(100)
  }
  expect(socket.frames.length).toBeGreaterThanOrEqual(250)
  expect(socket.frames.length).toBeLessThanOrEqual(620)
  expect(sound(socket.frames).equals(Buffer.concat(sent))).toBe(true)
})

it('keeps the last five seconds until the connection opens, and sends them as one frame', async () => {
  const { session, socket } = await connect()
  for (let i = 0; i < 100; i++) session.send(chunk(i))
  socket.open()
  expect(socket.frames).toHaveLength(1)
  expect(sound(socket.frames)).toHaveLength(160_000)
  expect(
    sound(socket.frames)
      .subarray(-3200)
      .equals(Buffer.from(chunk(99))),
  ).toBe(true)
})

it('ends gracefully with a moment of silence, and waits a moment for the last words', async () => {
  const { session, socket, ends } = await connect()
  socket.open()
  session.stop()
  session.send(chunk(1))
  expect(socket.frames).toMatchObject([{ commit: true }])
  expect(sound(socket.frames).equals(Buffer.alloc(640))).toBe(true)
  await vi.advanceTimersByTimeAsync(2499)
  expect(ends).toEqual([])
  await vi.advanceTimersByTimeAsync(1)
  expect(ends).toEqual([{ code: 1000, reason: 'client closed', wasClean: true, fatal: false }])
})

it.each([
  ['auth_error', {}, 'ElevenLabs rejected the API key', true],
  ['input_error', { error: 'Bad sound' }, 'Bad sound', true],
  ['rate_limited', { error: 'slow down' }, 'ElevenLabs rate limit reached', false],
  ['queue_overflow', {}, 'ElevenLabs error: queue_overflow', false],
])('reports %s, and ends when nothing can help', async (type, members, message, fatal) => {
  const { socket, errors, ends } = await connect()
  socket.open()
  socket.say(type, members)
  expect(errors).toEqual([{ type, message, fatal }])
  expect(ends).toHaveLength(fatal ? 1 : 0)
})

it('refuses a rate that the service does not take before it connects', async () => {
  const { socket, errors, ends } = await connect(32_000)
  expect(socket).toBeUndefined()
  expect(errors).toMatchObject([{ message: 'ElevenLabs does not accept PCM at 32000 Hz', fatal: true }])
  expect(ends).toMatchObject([{ code: 4000, fatal: true }])
})
