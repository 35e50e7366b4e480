import dgram from 'node:dgram'
import { once } from 'node:events'
import { claimAddress, SIP_PORT } from './pbx'

export interface SipRequest {
  method: string
  text: string
  /** The port of the phone that it came from. */
  port: number
  header(name: string): string
  /** Answers it; a test that does not answer has lost it. */
  answer(status: string, ...headers: string[]): void
}

export interface ScriptedPeer {
  /** The SIP domain to register at, over UDP. */
  readonly address: string
  /** Every request so far. */
  readonly requests: readonly SipRequest[]
  /** The next request that no earlier call has taken; the test answers it, or not. */
  next(): Promise<SipRequest>
  /** From now on it takes every registration, also those that still wait for an answer. */
  obey(): void
  stop(): void
}

/** A registrar that does only what the test says. */
export async function startScriptedPeer(): Promise<ScriptedPeer> {
  const { address, release } = await claimAddress()
  const socket = dgram.createSocket('udp4')
  socket.bind(SIP_PORT, address)
  await once(socket, 'listening')

  const requests: SipRequest[] = []
  let taken = 0
  let waiting: (() => void) | undefined
  let obedient = false
  socket.on('message', (data, from) => {
    const text = data.toString('utf8')
    if (!text.trim()) return
    const header = (name: string) => new RegExp(`^${name}: *(.*)$`, 'im').exec(text)?.[1]?.trim() ?? ''
    const request: SipRequest = {
      method: text.slice(0, text.indexOf(' ')),
      text,
      port: from.port,
      header,
      answer(status, ...headers) {
        const lines = [
          `SIP/2.0 ${status}`,
          `Via: ${header('Via').replace(/;rport\b/, `;rport=${from.port};received=${from.address}`)}`,
          `From: ${header('From')}`,
          `To: ${header('To')};tag=peer`,
          `Call-ID: ${header('Call-ID')}`,
          `CSeq: ${header('CSeq')}`,
          ...headers,
          'Content-Length: 0',
        ]
        socket.send(`${lines.join('\r\n')}\r\n\r\n`, from.port, from.address)
      },
    }
    requests.push(request)
    waiting?.()
    if (obedient) accept(request)
  })

  return {
    address,
    requests,
    async next() {
      if (taken === requests.length) await new Promise<void>(resolve => (waiting = resolve))
      return requests[taken++]!
    },
    obey() {
      obedient = true
      for (const request of requests) accept(request)
    },
    stop() {
      socket.close()
      release()
    },
  }
}

/** Takes a registration as a registrar does. */
export function accept(request: SipRequest): void {
  request.answer('200 OK', `Contact: ${request.header('Contact')}`)
}
