import {
  type Core,
  Grammar,
  type Invitation,
  Inviter,
  type Session,
  SessionState,
  type UserAgent,
} from 'sip.js'
import { credentials } from '@/core/session/credentials'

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

/** The calls of this page, by their Call-ID. */
const calls = new Map<string, Farewell>()
let isFirstLink = true

export function rememberCall(session: Session): void {
  const farewell = farewellOf(session)
  if (!farewell) return
  calls.set(farewell.callId, farewell)
  save()
}

export function forgetCall({ request }: Inviter | Invitation): void {
  if (calls.delete(request.callId)) save()
}

/**
 * Among the credentials, since whoever knows a call's tags can end it. Local storage would not do: it
 * reaches the disk up to a minute later, and a program that is killed takes the note along.
 */
function save(): void {
  void (calls.size > 0
    ? credentials.write(KEY, JSON.stringify([...calls.values()]))
    : credentials.remove(KEY))
}

/** Ends what an earlier page has left: its other sides hear nothing any more. */
export async function endCallsLeftBehind({ userAgentCore: core, configuration }: UserAgent): Promise<void> {
  if (!isFirstLink) return
  isFirstLink = false
  const note = await credentials.read(KEY)
  if (!note) return
  save()
  for (const call of JSON.parse(note) as Farewell[]) {
    const [target, from, to] = [call.target, call.from, call.to].map(uri => Grammar.URIParse(uri))
    if (call.owner !== configuration.uri.toString() || !target || !from || !to) continue
    const request = core.makeOutgoingRequestMessage(call.method, target, from, to, call)
    request.branch = call.branch
    core.request(request)
  }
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
