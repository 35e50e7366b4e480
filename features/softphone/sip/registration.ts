import type { Core, UserAgent } from 'sip.js'

type Answer = Core.IncomingResponseMessage

const WANTED_SECONDS = 600
/** How long before its end a registration is renewed: time for a try that gets no answer, and another. */
const RENEWAL_SECONDS = 60
/** A sleeping computer stops timers but not the registrar's clock, so the time is looked at this often. */
const CLOCK_CHECK = 15_000

/**
 * The phone's entry at the registrar. It is written on the stack's core and not with
 * its `Registerer`, which hides why a renewal failed, can wait for ever, and refuses
 * a REGISTER while one is under way.
 */
export class Registration {
  /** The REGISTER under way. */
  private pending: Promise<Answer> | undefined
  private lastRequest: Core.OutgoingRequestMessage | undefined
  /** The Contact that the registrar may know. */
  private knownContact: string | undefined
  private wantedSeconds = WANTED_SECONDS
  private renewal: ReturnType<typeof setInterval> | undefined
  private closed = false

  constructor(
    private readonly userAgent: UserAgent,
    private readonly instanceId: string | undefined,
    /** Hears the outcome of every REGISTER, renewals included; no answer at all counts as 408. */
    private readonly onAnswer: (answer: Answer) => void,
  ) {}

  /** Registers the agent's Contact in place of an earlier one. Joins a REGISTER under way. */
  register(): void {
    if (this.pending || this.closed) return
    clearInterval(this.renewal)
    const pending = this.ask(this.wantedSeconds)
    this.pending = pending
    pending.then(answer => {
      if (this.pending !== pending) return
      this.pending = undefined
      const shortest = Number(answer.getHeader('min-expires'))
      if (answer.statusCode === 423 && shortest > this.wantedSeconds) {
        this.wantedSeconds = shortest
        return this.register()
      }
      if (isAccepted(answer) && !this.closed) this.renewBefore(this.grantedSeconds(answer))
      this.onAnswer(answer)
    })
  }

  /** The link is gone, and with it the answer to what was sent over it. */
  linkLost(): void {
    this.pending = undefined
    clearInterval(this.renewal)
  }

  /** Takes the phone off the registrar; nothing is registered afterwards. */
  async withdraw(): Promise<void> {
    this.closed = true
    clearInterval(this.renewal)
    // The registrar takes one at a time, and this one has to be the last.
    await this.pending
    if (this.knownContact) await this.ask(0)
  }

  private ask(seconds: number): Promise<Answer> {
    const { userAgentCore: core, configuration, contact } = this.userAgent
    const registrar = configuration.uri.clone()
    registrar.user = undefined

    const own = contact.uri.toString()
    const instance = this.instanceId ? `;reg-id=1;+sip.instance="<urn:uuid:${this.instanceId}>"` : ''
    const headers = [`Contact: <${own}>${instance};expires=${seconds}`]
    if (this.knownContact && this.knownContact !== own)
      headers.push(`Contact: <${this.knownContact}>;expires=0`)
    headers.push('Allow: ACK,CANCEL,INVITE,MESSAGE,BYE,OPTIONS,INFO,NOTIFY,REFER')
    this.knownContact = own

    const { callId, fromTag, cseq = 0 } = this.lastRequest ?? {}
    const request = core.makeOutgoingRequestMessage(
      'REGISTER',
      registrar,
      configuration.uri,
      configuration.uri,
      { callId, fromTag, cseq: cseq + 1 },
      headers,
    )
    this.lastRequest = request
    return new Promise(resolve => {
      const answered = ({ message }: Core.IncomingResponse) => resolve(message)
      core.register(request, { onAccept: answered, onRedirect: answered, onReject: answered })
    })
  }

  private grantedSeconds(answer: Answer): number {
    const { uri } = this.userAgent.contact
    const own = answer
      .getHeaders('contact')
      .map((_, index) => answer.parseHeader('contact', index))
      .find(contact => contact?.uri.host === uri.host && contact.uri.port === uri.port)
    return Number(own?.getParam('expires')) || Number(answer.getHeader('expires')) || this.wantedSeconds
  }

  private renewBefore(seconds: number): void {
    const wait = Math.max(seconds - RENEWAL_SECONDS, seconds / 2) * 1000
    const clock = Date.now()
    const ticks = performance.now()
    this.renewal = setInterval(
      () => {
        // Either can stand still or be set back, so the one that says more counts.
        if (Math.max(Date.now() - clock, performance.now() - ticks) >= wait) this.register()
      },
      Math.min(CLOCK_CHECK, wait / 4),
    )
  }
}

export function isAccepted(answer: Answer): boolean {
  return Math.floor((answer.statusCode ?? 0) / 100) === 2
}
