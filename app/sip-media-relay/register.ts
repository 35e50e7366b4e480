import type { RelayReply } from '../bridge/messages'
import { onRequest } from '../main/messages'
import { warmUpBrowserLeg } from './browserLeg'
import { MediaRelay } from './mediaRelay'
import { parseSdp } from './sdp'

/** Late enough to leave the start of the program alone, early enough for the first call. */
const WARM_UP_DELAY = 5000

/** Takes the page's requests for the media of its calls. */
export function registerMediaRelay(): void {
  const relay = new MediaRelay()

  onRequest('relay-offer', request =>
    reply(() => relay.offer(text(request, 'sessionId'), optionalText(request, 'serverAddress'))),
  )
  onRequest('relay-answer', request =>
    reply(() => relay.answer(text(request, 'sessionId'), text(request, 'remoteSdp'))),
  )
  onRequest('relay-set-remote', request =>
    reply(() => relay.setRemote(text(request, 'sessionId'), text(request, 'remoteSdp'))),
  )
  onRequest('relay-browser-answer', request =>
    reply(() => relay.browserAnswer(text(request, 'sessionId'), text(request, 'sdp'))),
  )
  onRequest('relay-renegotiate', request =>
    reply(() =>
      relay.renegotiate(
        text(request, 'sessionId'),
        text(request, 'remoteSdp'),
        field(request, 'isAnswer') === true,
      ),
    ),
  )
  onRequest('relay-local-offer', request =>
    reply(() => relay.localOffer(text(request, 'sessionId'), field(request, 'hold') === true)),
  )
  onRequest('relay-local-direction', request =>
    reply(() =>
      relay.setLocalDirection(text(request, 'sessionId'), parseSdp(text(request, 'sdp')).direction),
    ),
  )
  onRequest('relay-close', request => reply(() => relay.closeSession(text(request, 'sessionId'))))
  onRequest('relay-stats', request => {
    const stats = relay.stats(text(request, 'sessionId'))
    return stats ? { ok: true, ...stats } : { ok: false }
  })

  setTimeout(() => {
    warmUpBrowserLeg().catch(error => console.warn('[relay] warm-up failed:', error.message))
  }, WARM_UP_DELAY).unref()
}

async function reply(operation: () => object | void | Promise<object | void>): Promise<RelayReply> {
  try {
    return { ok: true, ...(await operation()) }
  } catch (error) {
    const message = error instanceof Error ? error.message : String(error)
    console.warn('[relay]', message)
    return { ok: false, error: message }
  }
}

function field(request: unknown, name: string): unknown {
  return (request as Record<string, unknown> | null | undefined)?.[name]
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
