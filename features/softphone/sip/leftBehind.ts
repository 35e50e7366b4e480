import { type Core, Grammar, Inviter, type Session, SessionState, type UserAgent } from 'sip.js'

const KEY = 'marnu-open-calls'

/** What ends a call at the PBX, kept for the case that this page dies in the middle of it. */
interface Farewell {
  method: 'BYE' | 'CANCEL'
  /** Whose phone it was. */
  owner: string
  target: string
  from: string
  to: string
  callId: string
  fromTag: string
  toTag: string | undefined
  cseq: number
  routeSet: string[]
  /** Names the INVITE that is to be cancelled. */
  branch: string | undefined
}

/** Far beyond whatever the page sent after this was noted. */
const LATER = 1000

export function rememberCall(session: Session): void {
  const farewell = farewellOf(session)
  if (farewell) write({ ...read(), [farewell.callId]: farewell })
}

export function forgetCall(session: Session): void {
  const { [callIdOf(session)]: _, ...others } = read()
  write(others)
}

/** Ends what an earlier page has left: its other sides hear nothing any more. */
export function endCallsLeftBehind(
  { userAgentCore: core, configuration }: UserAgent,
  isLive: (callId: string) => boolean,
): void {
  const owner = configuration.uri.toString()
  const calls = read()
  for (const call of Object.values(calls)) {
    if (isLive(call.callId)) continue
    delete calls[call.callId]
    const [target, from, to] = [call.target, call.from, call.to].map(uri => Grammar.URIParse(uri))
    if (call.owner !== owner || !target || !from || !to) continue
    const request = core.makeOutgoingRequestMessage(call.method, target, from, to, call)
    request.branch = call.branch
    core.request(request)
  }
  write(calls)
}

function farewellOf(session: Session): Farewell | undefined {
  const owner = session.userAgent.configuration.uri.toString()
  const dialog = session.dialog as Core.SessionDialog | undefined
  if (dialog && session.state === SessionState.Established) {
    return {
      method: 'BYE',
      owner,
      target: dialog.remoteTarget.toString(),
      from: dialog.localURI.toString(),
      to: dialog.remoteURI.toString(),
      callId: dialog.callId,
      fromTag: dialog.localTag,
      toTag: dialog.remoteTag,
      cseq: (dialog.localSequenceNumber ?? 0) + LATER,
      routeSet: dialog.routeSet,
      branch: undefined,
    }
  }
  if (!(session instanceof Inviter)) return undefined
  const { ruri, from, to, callId, fromTag, cseq, branch } = session.request
  return {
    method: 'CANCEL',
    owner,
    target: ruri.toString(),
    from: from.uri.toString(),
    to: to.uri.toString(),
    callId,
    fromTag,
    toTag: undefined,
    cseq,
    routeSet: [],
    branch,
  }
}

function callIdOf({ request }: Session & { request?: { callId?: string } }): string {
  return request?.callId ?? ''
}

function read(): Record<string, Farewell> {
  try {
    return JSON.parse(localStorage.getItem(KEY) ?? '{}')
  } catch {
    return {}
  }
}

function write(calls: Record<string, Farewell>): void {
  try {
    localStorage.setItem(KEY, JSON.stringify(calls))
  } catch {
    // Without storage a crash leaves the call to the PBX.
  }
}
