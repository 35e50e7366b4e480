import type { PageRequests, RelayReply } from '../../bridge/messages'
import type { MediaRelay } from './mediaRelay'
import { parseSdp } from './sdp'

export type RelayRequest = Extract<keyof PageRequests, `relay-${string}`>

/** What the relay answers to each of the page's requests. A failure is an answer as well. */
export function relayAnswers(
  relay: MediaRelay,
): Record<RelayRequest, (request: unknown) => Promise<RelayReply>> {
  return {
    'relay-offer': request =>
      reply(() => relay.offer(text(request, 'sessionId'), optionalText(request, 'serverAddress'))),
    'relay-answer': request =>
      reply(() => relay.answer(text(request, 'sessionId'), text(request, 'remoteSdp'))),
    'relay-set-remote': request =>
      reply(() => relay.setRemote(text(request, 'sessionId'), text(request, 'remoteSdp'))),
    'relay-browser-answer': request =>
      reply(() => relay.browserAnswer(text(request, 'sessionId'), text(request, 'sdp'))),
    'relay-renegotiate': request =>
      reply(() =>
        relay.renegotiate(text(request, 'sessionId'), text(request, 'remoteSdp'), flag(request, 'isAnswer')),
      ),
    'relay-local-offer': request =>
      reply(() => relay.localOffer(text(request, 'sessionId'), flag(request, 'hold'))),
    'relay-local-direction': request =>
      reply(() => {
        const { direction } = parseSdp(text(request, 'sdp'))
        return relay.setLocalDirection(text(request, 'sessionId'), direction)
      }),
    'relay-close': request => reply(() => relay.closeSession(text(request, 'sessionId'))),
    'relay-stats': async request => {
      const stats = relay.stats(optionalText(request, 'sessionId') ?? '')
      return stats ? { ok: true, ...stats } : { ok: false }
    },
  }
}

async function reply(operation: () => unknown): Promise<RelayReply> {
  try {
    return { ok: true, ...((await operation()) as object | undefined) }
  } catch (error) {
    const message = error instanceof Error ? error.message : String(error)
    console.warn('[relay]', message)
    return { ok: false, error: message }
  }
}

function field(request: unknown, name: string): unknown {
  return (request as Record<string, unknown> | null | undefined)?.[name]
}

function flag(request: unknown, name: string): boolean {
  return field(request, name) === true
}

function optionalText(request: unknown, name: string): string | undefined {
  const value = field(request, name)
  return typeof value === 'string' ? value : undefined
}

function text(request: unknown, name: string): string {
  const value = optionalText(request, name)
  if (value === undefined) throw new Error(`relay request without ${name}`)
  return value
}
