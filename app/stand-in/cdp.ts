import { type ChildProcess, spawn } from 'node:child_process'
import { EventEmitter } from 'node:events'
import type { Readable, Writable } from 'node:stream'
import type { Protocol } from 'playwright-core/types/protocol'

type Commands = Protocol.CommandParameters
type Answers = Protocol.CommandReturnValues
type Events = { [E in keyof Protocol.Events & string]: [Protocol.Events[E]] }

interface Message {
  id?: number
  sessionId?: string
  method?: string
  params?: unknown
  result?: unknown
  error?: { message: string; data?: string }
}

interface Waiting {
  method: string
  resolve(result: unknown): void
  reject(error: Error): void
}

/** One conversation with Chromium: the whole browser, or one page of it. */
export class CdpSession extends EventEmitter<Events> {
  constructor(
    private readonly pipe: CdpPipe,
    readonly id?: string,
  ) {
    super()
    this.setMaxListeners(0)
  }

  send<M extends keyof Commands>(method: M, params?: Commands[M]): Promise<Answers[M]> {
    return this.pipe.send(method, params, this.id) as Promise<Answers[M]>
  }
}

/**
 * Chromium's DevTools over a pipe: no open port, and Chromium ends with this
 * process however that dies. Messages are JSON, each ended by a zero byte.
 */
export class CdpPipe {
  readonly browser = new CdpSession(this)
  private readonly sessions = new Map<string, CdpSession>()
  private readonly waiting = new Map<number, Waiting>()
  private lastId = 0
  private readonly input: Writable
  private partial: Buffer[] = []

  constructor(process: ChildProcess, onClosed: () => void) {
    this.input = process.stdio[3] as Writable
    const output = process.stdio[4] as Readable
    output.on('data', (chunk: Buffer) => this.read(chunk))
    output.on('close', () => {
      for (const { method, reject } of this.waiting.values())
        reject(new Error(`${method}: Chromium has ended`))
      this.waiting.clear()
      onClosed()
    })
    // Both ends report a dead Chromium; 'close' above is the one that counts.
    output.on('error', () => {})
    this.input.on('error', () => {})
  }

  session(id: string): CdpSession {
    let session = this.sessions.get(id)
    if (!session) {
      session = new CdpSession(this, id)
      this.sessions.set(id, session)
    }
    return session
  }

  send(method: string, params: unknown = {}, sessionId?: string): Promise<unknown> {
    const id = ++this.lastId
    return new Promise((resolve, reject) => {
      this.waiting.set(id, { method, resolve, reject })
      this.input.write(`${JSON.stringify({ id, method, params, sessionId })}\0`)
    })
  }

  private read(chunk: Buffer): void {
    let start = 0
    for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
      const text = Buffer.concat([...this.partial, chunk.subarray(start, end)]).toString('utf8')
      this.partial = []
      start = end + 1
      try {
        this.receive(JSON.parse(text) as Message)
      } catch (error) {
        // One listener's mistake is reported like any other, and costs none of the messages behind it.
        queueMicrotask(() => {
          throw error
        })
      }
    }
    if (start < chunk.length) this.partial.push(chunk.subarray(start))
  }

  private receive({ id, sessionId, method, params, result, error }: Message): void {
    if (id === undefined) {
      const session = sessionId ? this.sessions.get(sessionId) : this.browser
      session?.emit(method as keyof Events, params as never)
      if (method === 'Target.detachedFromTarget') {
        this.sessions.delete((params as Protocol.Events['Target.detachedFromTarget']).sessionId)
      }
      return
    }
    const asked = this.waiting.get(id)
    this.waiting.delete(id)
    if (error)
      asked?.reject(new Error(`${asked.method}: ${[error.message, error.data].filter(Boolean).join(' ')}`))
    else asked?.resolve(result)
  }
}

export function startChromium(file: string, args: readonly string[], onClosed: () => void) {
  const log = process.env.MARNU_CHROMIUM_LOG ? 'inherit' : 'ignore'
  const child = spawn(file, args, { stdio: ['ignore', 'ignore', log, 'pipe', 'pipe'] })
  child.on('error', error => {
    console.error(`[stand-in] ${file} does not start:`, error.message)
    process.exit(1)
  })
  return { pipe: new CdpPipe(child, onClosed), process: child.pid! }
}
