import { config } from '@/core/config'
import { requestRealtimeToken, ScribeTokenError } from './realtimeToken'

interface SessionOptions {
  apiKey: string
  language: string
  sampleRate: number
}

interface SessionHandlers {
  onReady?(session: { sessionId: string }): void
  /** Committed text is final, trimmed and never empty. */
  onTranscript?(text: string, committed: boolean): void
  onError?(error: { type: string; message: string; fatal: boolean }): void
  /** Once, however the session ends. */
  onClose?(end: { code: number; reason: string; wasClean: boolean; fatal: boolean }): void
}

const SAMPLE_RATES = [8000, 16_000, 22_050, 24_000, 44_100, 48_000]
const FAILED = 4000
const FLUSH_DELAY = 100
const FINISH_TIME = 2500
/** What is kept while there is no connection: 5 seconds at 16 kHz. */
const MAX_HELD_BYTES = 160_000

/** Ends the session; a text of our own where the service's would not help the user. */
const fatalErrors: Record<string, string | null> = {
  auth_error: 'ElevenLabs rejected the API key',
  quota_exceeded: 'ElevenLabs quota exceeded',
  unaccepted_terms: 'Accept the Scribe terms in your ElevenLabs account',
  session_time_limit_exceeded: 'ElevenLabs session time limit reached',
  invalid_request: null,
  input_error: null,
  chunk_size_exceeded: null,
}
const otherErrors: Record<string, string> = { rate_limited: 'ElevenLabs rate limit reached' }
const withoutMeaning = [
  'warning',
  'commit_throttled',
  'insufficient_audio_activity',
  'committed_transcript_with_timestamps',
  'committed_transcript_entities',
]

/** One connection to the speech service: sound goes out, text comes back. */
export class RealtimeTranscriptSession {
  private ws: WebSocket | undefined
  private readonly abort = new AbortController()
  private open = false
  private closed = false
  private closeNotified = false
  private fatal = false
  private finishing = false
  private started = false
  private pending: Uint8Array[] = []
  private pendingBytes = 0
  private flushTimer: ReturnType<typeof setTimeout> | undefined
  private finishTimer: ReturnType<typeof setTimeout> | undefined
  /** Half a second of sound. */
  private readonly maxChunkBytes: number

  constructor(
    private readonly options: SessionOptions,
    private readonly handlers: SessionHandlers,
  ) {
    this.maxChunkBytes = Math.round(options.sampleRate)
  }

  get isOpen(): boolean {
    return this.open && this.ws?.readyState === WebSocket.OPEN
  }

  async connect(): Promise<void> {
    if (this.started || this.closed) return
    this.started = true
    try {
      const { sampleRate, apiKey } = this.options
      const token = await requestRealtimeToken(apiKey, this.abort.signal)
      if (this.closed) return
      if (!SAMPLE_RATES.includes(sampleRate)) {
        const message = `ElevenLabs does not accept PCM at ${sampleRate} Hz`
        return this.fail('invalid_request', message, true)
      }
      this.openSocket(token)
    } catch (error) {
      if (this.closed) return
      const message = (error instanceof Error && error.message) || 'Could not get an ElevenLabs token'
      this.fail('token_error', message, error instanceof ScribeTokenError && error.fatal)
    }
  }

  send(chunk: ArrayBuffer): void {
    if (this.closed || this.finishing) return
    this.pending.push(new Uint8Array(chunk))
    this.pendingBytes += chunk.byteLength
    if (!this.isOpen) {
      while (this.pendingBytes > MAX_HELD_BYTES) this.pendingBytes -= this.pending.shift()!.length
    } else if (this.pendingBytes >= this.maxChunkBytes) {
      this.flush(false)
    } else {
      // Not restarted by later chunks, so that nothing waits longer than this.
      this.flushTimer ??= setTimeout(() => this.flush(false), FLUSH_DELAY)
    }
  }

  /** Lets the service finish the last words. */
  stop(): void {
    if (this.closed || this.finishing) return
    if (!this.isOpen) return this.close()
    this.finishing = true
    this.flush(true)
    this.finishTimer = setTimeout(() => this.close(), FINISH_TIME)
  }

  close(): void {
    if (this.closed) return
    this.closed = true
    this.abort.abort()
    this.clearTimers()
    if (this.ws && this.ws.readyState <= WebSocket.OPEN) this.ws.close(1000, 'client closed')
    else this.notifyClose(1000, 'client closed', true)
  }

  private openSocket(token: string): void {
    const ws = new WebSocket(this.socketUrl(token))
    this.ws = ws
    ws.onopen = () => {
      this.open = true
      this.flush(false)
    }
    ws.onmessage = event => this.handleMessage(event)
    ws.onclose = ({ code, reason, wasClean }) => {
      this.ws = undefined
      this.open = false
      this.notifyClose(code, reason, wasClean)
    }
  }

  private socketUrl(token: string): URL {
    const { sampleRate, language } = this.options
    const url = new URL(config.elevenlabs.realtimeUrl)
    url.searchParams.set('token', token)
    url.searchParams.set('model_id', 'scribe_v2_realtime')
    url.searchParams.set('audio_format', `pcm_${sampleRate}`)
    url.searchParams.set('commit_strategy', 'vad')
    url.searchParams.set('vad_silence_threshold_secs', '0.5')
    url.searchParams.set('include_timestamps', 'false')
    if (language && language !== 'auto') url.searchParams.set('language_code', language)
    else url.searchParams.set('include_language_detection', 'true')
    return url
  }

  private flush(commit: boolean): void {
    clearTimeout(this.flushTimer)
    this.flushTimer = undefined
    if (this.pending.length === 0 && !commit) return
    // A commit needs some sound: 20 ms of silence will do.
    const silence = new Uint8Array(Math.round((2 * this.options.sampleRate) / 50))
    const bytes = this.pending.length > 0 ? joined(this.pending, this.pendingBytes) : silence
    this.pending = []
    this.pendingBytes = 0
    this.sendAudio(bytes, commit)
  }

  private sendAudio(bytes: Uint8Array, commit: boolean): void {
    if (!this.isOpen) return
    const frame = {
      message_type: 'input_audio_chunk',
      audio_base_64: toBase64(bytes),
      commit,
      sample_rate: this.options.sampleRate,
    }
    this.ws?.send(JSON.stringify(frame))
  }

  private handleMessage({ data }: MessageEvent): void {
    const frame = parseFrame(data)
    if (!frame) return
    const { message_type: type } = frame
    const text = typeof frame.text === 'string' ? frame.text : ''
    if (type === 'session_started') {
      this.handlers.onReady?.({ sessionId: typeof frame.session_id === 'string' ? frame.session_id : '' })
    } else if (type === 'partial_transcript') {
      if (text) this.handlers.onTranscript?.(text, false)
    } else if (type === 'committed_transcript') {
      if (text.trim()) this.handlers.onTranscript?.(text.trim(), true)
      if (this.finishing) this.close()
    } else if (!withoutMeaning.includes(type)) {
      this.handleError(type, frame.error)
    } else if (type === 'insufficient_audio_activity' && this.finishing) {
      this.close()
    }
  }

  private handleError(type: string, error: unknown): void {
    const fatal = Object.hasOwn(fatalErrors, type)
    const told = (typeof error === 'string' && error) || `ElevenLabs error: ${type}`
    const message = (fatal ? fatalErrors[type] : otherErrors[type]) ?? told
    this.fatal ||= fatal
    this.handlers.onError?.({ type, message, fatal })
    if (fatal) this.close()
  }

  private fail(type: string, message: string, fatal: boolean): void {
    this.fatal ||= fatal
    this.handlers.onError?.({ type, message, fatal })
    this.notifyClose(FAILED, message, false)
  }

  private clearTimers(): void {
    clearTimeout(this.flushTimer)
    clearTimeout(this.finishTimer)
  }

  private notifyClose(code: number, reason: string, wasClean: boolean): void {
    if (this.closeNotified) return
    this.closeNotified = true
    this.closed = true
    this.clearTimers()
    this.handlers.onClose?.({ code, reason, wasClean, fatal: this.fatal })
  }
}

function joined(chunks: readonly Uint8Array[], length: number): Uint8Array {
  const bytes = new Uint8Array(length)
  let offset = 0
  for (const chunk of chunks) {
    bytes.set(chunk, offset)
    offset += chunk.length
  }
  return bytes
}

/** In pieces, because a call takes only so many arguments. */
function toBase64(bytes: Uint8Array): string {
  let text = ''
  for (let i = 0; i < bytes.length; i += 8192) text += String.fromCharCode(...bytes.subarray(i, i + 8192))
  return btoa(text)
}

function parseFrame(data: unknown): ({ message_type: string } & Record<string, unknown>) | null {
  if (typeof data !== 'string') return null
  try {
    const frame = JSON.parse(data)
    return typeof frame?.message_type === 'string' ? frame : null
  } catch {
    return null
  }
}
