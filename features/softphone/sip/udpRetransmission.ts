import { Core } from 'sip.js'

/**
 * Over UDP a lost datagram is repeated by the phone itself, and the SIP stack,
 * made for WebSockets, does not do it.
 */

const FIRST_DELAY = 500
const LONGEST_DELAY = 4000
const GIVE_UP_AFTER = 32_000

// The other side repeats what it got no answer to. The stack must still know the
// transaction then; by default it forgets a finished one at once.
Object.assign(Core.Timers, { TIMER_D: 32_000, TIMER_I: 5000, TIMER_J: 32_000, TIMER_K: 5000 })

export class UdpRetransmission {
  /** By transaction and what ends the wait: the operation that stops repeating. */
  private readonly waiting = new Map<string, () => void>()
  /** Transactions that have had their last answer, oldest first, with what is said to its repetitions. */
  private readonly finished = new Map<string, { at: number; ack?: string }>()

  constructor(private readonly repeat: (message: string) => void) {}

  /** Repeats a message until its answer is received; returns the operation that stops it. */
  sent(message: string): () => void {
    const { branch, method, status } = summarize(message)
    if (status === undefined && method === 'ACK') {
      const refused = this.finished.get(`${branch} INVITE`)
      if (refused) refused.ack = message
    }
    // An ACK has no answer; of the answers only a refused call waits for one.
    const awaited = status === undefined ? method : status >= 300 && method === 'INVITE' ? 'ACK' : undefined
    const key = `${branch} ${awaited}`
    if (!branch || !awaited || (status === undefined && method === 'ACK') || this.waiting.has(key))
      return () => {}

    const longest = status === undefined && method === 'INVITE' ? GIVE_UP_AFTER : LONGEST_DELAY
    let waited = 0
    let timer: ReturnType<typeof setTimeout>
    const stop = () => {
      clearTimeout(timer)
      this.waiting.delete(key)
    }
    const wait = (delay: number) => {
      waited += delay
      if (waited >= GIVE_UP_AFTER) return stop()
      timer = setTimeout(() => {
        this.repeat(message)
        wait(Math.min(delay * 2, longest))
      }, delay)
    }
    this.waiting.set(key, stop)
    wait(FIRST_DELAY)
    return stop
  }

  /**
   * Says whether the stack has to see the message. It must not see a refusal twice: a
   * repeated challenge counts there as the answer to the password that was sent meanwhile.
   */
  received(message: string): boolean {
    const { branch, method, status } = summarize(message)
    const key = `${branch} ${method}`
    if (status === undefined) {
      if (method === 'ACK') this.waiting.get(key)?.()
      return true
    }
    const known = this.finished.get(key)
    if (known) {
      if (known.ack) this.repeat(known.ack)
      return false
    }
    if (method === 'INVITE' || status >= 200) this.waiting.get(key)?.()
    // An accepted call is confirmed by the stack, as often as the other side says so.
    if (status >= (method === 'INVITE' ? 300 : 200)) this.finish(key)
    return true
  }

  private finish(key: string): void {
    const now = Date.now()
    for (const [old, { at }] of this.finished) {
      if (now - at < GIVE_UP_AFTER) break
      this.finished.delete(old)
    }
    this.finished.set(key, { at: now })
  }

  /** Forgets what waits for an answer: everything, or the requests of one method. */
  stop(method = ''): void {
    for (const [key, stop] of [...this.waiting]) if (key.endsWith(method)) stop()
  }
}

/** What tells messages of one transaction: the topmost branch and the method; a status only on answers. */
function summarize(message: string) {
  const end = message.indexOf('\r\n\r\n')
  const head = end < 0 ? message : message.slice(0, end)
  const status = /^SIP\/2\.0 (\d{3})/.exec(head)?.[1]
  return {
    branch: /^(?:via|v)[ \t]*:.*?;[ \t]*branch=([^\s;,]+)/im.exec(head)?.[1],
    method: /^cseq[ \t]*:[ \t]*\d+[ \t]+(\w+)/im.exec(head)?.[1],
    status: status === undefined ? undefined : Number(status),
  }
}
