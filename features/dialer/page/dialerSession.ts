import { type DialerLead, type LeadStatus, MOCK_LEADS } from '../dialerData'

export type LineState =
  | 'idle'
  | 'dialing'
  | 'ringing'
  | 'connected'
  | 'voicemail'
  | 'busy'
  | 'no-answer'
  /** Let go without a result. */
  | 'cancelled'
type Outcome = 'connected' | 'voicemail' | 'no-answer' | 'busy'

export interface DialerLine {
  index: number
  state: LineState
  /** Since when it is in this state. */
  since: number
  lead?: DialerLead
  /** Drawn when the ringing began, with its end. */
  outcome?: Outcome
  resolveAt?: number
  /** A voicemail got the recorded message. */
  dropped?: boolean
}

export interface DialerActivity {
  id: string
  lead: DialerLead
  /** A result of the dialing, or the id of the disposition. */
  outcome: string
  at: number
  durationSec?: number
  note?: string
}

export interface DialerSession {
  status: 'idle' | 'dialing' | 'connected' | 'wrapup' | 'paused'
  lines: readonly DialerLine[]
  /** Still to be dialed. */
  queue: readonly DialerLead[]
  leads: readonly DialerLead[]
  /** The newest first. */
  activity: readonly DialerActivity[]
  stats: { dialed: number; connected: number; voicemails: number; talkSec: number }
  /** Who is on the call, or was on the one that wants its outcome. */
  active?: DialerLead
  connectedAt?: number
  lastCallSec?: number
  muted: boolean
  onHold: boolean
  /** Takes effect once the call has its outcome. */
  pauseRequested: boolean
  now: number
}

export interface DialerSessionSettings {
  lines: number
  amd: boolean
  voicemailDrop: boolean
  autoDialNext: boolean
}

/** Two numbers from 0 to 1: for the result of a call, and for how long it rings. */
export type Draw = readonly [number, number]

interface Timed {
  now: number
  settings: DialerSessionSettings
}

export type DialerAction =
  | ({ type: 'start' | 'resume' | 'stop' } & Timed)
  | { type: 'reset-lines'; lines: number; now: number }
  | { type: 'pause' | 'hangup'; now: number }
  | ({ type: 'disposition'; id: string; note: string } & Timed)
  | { type: 'toggle-mute' | 'toggle-hold' }
  /** Chance comes along, one draw for each line: the same tick always has the same result. */
  | ({ type: 'tick'; draws: readonly Draw[] } & Timed)

const OUTCOME_WEIGHTS: readonly (readonly [Outcome, number])[] = [
  ['connected', 0.28],
  ['voicemail', 0.34],
  ['no-answer', 0.26],
  ['busy', 0.12],
]

const DIAL_MS = 1100
const RING_MS = 1800
const MORE_RING_MS = 3200
const SHOW_RESULT_MS = 1600
const MAX_ACTIVITY = 50

const createIdleLines = (count: number, now: number): DialerLine[] =>
  Array.from({ length: count }, (_, index) => ({ index, state: 'idle', since: now }))

const twoDigits = (number: number) => String(number).padStart(2, '0')

export function clockTime(time: number): string {
  const date = new Date(time)
  return `${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`
}

const todayStamp = (time: number) => `Today, ${clockTime(time)}`

/** Whole seconds of a span, never below 0. */
export const secondsBetween = (from: number | undefined, to: number) =>
  from === undefined ? 0 : Math.max(0, Math.round((to - from) / 1000))

export function initialDialerSession(lines: number, now = Date.now()): DialerSession {
  return {
    status: 'idle',
    lines: createIdleLines(lines, now),
    queue: MOCK_LEADS.filter(({ status }) => status === 'queued'),
    leads: MOCK_LEADS,
    activity: [],
    stats: { dialed: 0, connected: 0, voicemails: 0, talkSec: 0 },
    muted: false,
    onHold: false,
    pauseRequested: false,
    now,
  }
}

const calm = { muted: false, onHold: false, pauseRequested: false }

/** All lines start together, with whoever is next. Without anybody the session has come to its end. */
function dialNextBatch(session: DialerSession, { lines: count }: DialerSessionSettings, now: number) {
  const next = session.queue.slice(0, count)
  const lines = createIdleLines(count, now).map((line): DialerLine => {
    const lead = next[line.index]
    return lead ? { ...line, state: 'dialing', lead } : line
  })
  const { stats } = session
  return {
    ...session,
    status: next.length > 0 ? ('dialing' as const) : ('idle' as const),
    lines,
    queue: session.queue.slice(count),
    active: undefined,
    connectedAt: undefined,
    stats: { ...stats, dialed: stats.dialed + next.length },
  }
}

const isInFlight = ({ state }: DialerLine) => state === 'dialing' || state === 'ringing'

const releaseLines = (lines: readonly DialerLine[], now: number) =>
  lines.map(line => (isInFlight(line) ? { ...line, state: 'cancelled' as const, since: now } : line))

const withLead = (leads: readonly DialerLead[], id: string, change: Partial<DialerLead>) =>
  leads.map(lead => (lead.id === id ? { ...lead, ...change } : lead))

export function dialerSessionReducer(session: DialerSession, action: DialerAction): DialerSession {
  switch (action.type) {
    case 'start':
      return dialNextBatch({ ...session, muted: false, onHold: false }, action.settings, action.now)
    case 'resume':
      return dialNextBatch({ ...session, pauseRequested: false }, action.settings, action.now)
    case 'reset-lines':
      if (session.status !== 'idle') return session
      return { ...session, lines: createIdleLines(action.lines, action.now) }
    case 'pause': {
      const lines = releaseLines(session.lines, action.now)
      const isBusy = session.status === 'connected' || session.status === 'wrapup'
      return isBusy ? { ...session, lines, pauseRequested: true } : { ...session, lines, status: 'paused' }
    }
    case 'stop':
      return {
        ...session,
        ...calm,
        status: 'idle',
        lines: createIdleLines(action.settings.lines, action.now),
        active: undefined,
        connectedAt: undefined,
      }
    case 'hangup':
      return hangUp(session, action.now)
    case 'disposition':
      return dispose(session, action)
    case 'toggle-mute':
      return { ...session, muted: !session.muted }
    case 'toggle-hold':
      return { ...session, onHold: !session.onHold }
    case 'tick':
      return session.status === 'dialing' ? tick(session, action) : { ...session, now: action.now }
  }
}

function hangUp(session: DialerSession, now: number): DialerSession {
  if (session.status !== 'connected') return session
  const { stats } = session
  const lastCallSec = secondsBetween(session.connectedAt, now)
  return {
    ...session,
    status: 'wrapup',
    lastCallSec,
    connectedAt: undefined,
    muted: false,
    onHold: false,
    lines: session.lines.map(line =>
      line.state === 'connected' ? { index: line.index, state: 'idle', since: now } : line,
    ),
    stats: { ...stats, talkSec: stats.talkSec + lastCallSec },
  }
}

const statusOf = (disposition: string): LeadStatus =>
  (['callback', 'voicemail', 'no-answer', 'dnc'] as const).find(status => status === disposition) ??
  'contacted'

function dispose(
  session: DialerSession,
  { id, note: typed, settings, now }: Extract<DialerAction, { type: 'disposition' }>,
): DialerSession {
  const { active } = session
  if (!active) return session
  // What ends a call that still runs counts its time, too.
  const { lastCallSec: durationSec = 0, ...ended } = hangUp(session, now)
  const note = typed.trim() || undefined
  const entry = { id: `act-${now}`, lead: active, outcome: id, at: now, durationSec, note }
  const disposed: DialerSession = {
    ...ended,
    ...calm,
    activity: [entry, ...session.activity].slice(0, MAX_ACTIVITY),
    leads: withLead(session.leads, active.id, {
      status: statusOf(id),
      attempts: active.attempts + 1,
      lastAttempt: todayStamp(now),
      ...(note && { note }),
    }),
    active: undefined,
  }
  if (session.pauseRequested || !settings.autoDialNext) {
    return { ...disposed, status: 'paused', lines: createIdleLines(settings.lines, now) }
  }
  return dialNextBatch(disposed, settings, now)
}

function drawnOutcome(chance: number): Outcome {
  let left = chance
  for (const [outcome, weight] of OUTCOME_WEIGHTS) {
    if (left < weight) return outcome
    left -= weight
  }
  return 'no-answer'
}

function tick(
  session: DialerSession,
  { settings, now, draws }: Extract<DialerAction, { type: 'tick' }>,
): DialerSession {
  let { leads, activity, stats } = session
  let winner: DialerLine | undefined

  function resolve(line: DialerLine): DialerLine {
    const drawn = line.outcome ?? 'no-answer'
    // Nobody listens for the greeting: the agent gets to hear it.
    const outcome = drawn === 'voicemail' && !settings.amd ? 'connected' : drawn
    if (outcome === 'connected') {
      if (winner) return { ...line, state: 'cancelled', since: now }
      winner = { ...line, state: 'connected', since: now }
      return winner
    }
    const lead = line.lead!
    const isVoicemail = outcome === 'voicemail'
    const dropped = isVoicemail && settings.voicemailDrop
    leads = withLead(leads, lead.id, {
      status: isVoicemail ? 'voicemail' : 'no-answer',
      attempts: lead.attempts + 1,
      lastAttempt: todayStamp(now),
    })
    const entry = {
      id: `act-${now}-${line.index}`,
      lead,
      outcome: dropped ? 'voicemail-drop' : outcome,
      at: now,
    }
    activity = [entry, ...activity]
    if (isVoicemail) stats = { ...stats, voicemails: stats.voicemails + 1 }
    return { ...line, state: outcome, since: now, dropped }
  }

  const stepped = session.lines.map((line): DialerLine => {
    const age = now - line.since
    switch (line.state) {
      case 'idle':
      case 'connected':
        return line
      case 'dialing': {
        if (age < DIAL_MS) return line
        const [chance, length] = draws[line.index] ?? [1, 1]
        const resolveAt = now + RING_MS + MORE_RING_MS * length
        return { ...line, state: 'ringing', since: now, outcome: drawnOutcome(chance), resolveAt }
      }
      case 'ringing':
        return now >= (line.resolveAt ?? 0) ? resolve(line) : line
      default:
        return age < SHOW_RESULT_MS ? line : { index: line.index, state: 'idle', since: now }
    }
  })

  const next = { ...session, now, leads, activity: activity.slice(0, MAX_ACTIVITY), stats }
  if (winner) {
    return {
      ...next,
      status: 'connected',
      lines: releaseLines(stepped, now),
      active: winner.lead,
      connectedAt: now,
      stats: { ...stats, connected: stats.connected + 1 },
    }
  }
  const lines = stepped.every((line, index) => line === session.lines[index]) ? session.lines : stepped
  if (lines.every(({ state }) => state === 'idle')) return dialNextBatch({ ...next, lines }, settings, now)
  return { ...next, lines }
}

export const inFlight = (lines: readonly DialerLine[]) => lines.filter(isInFlight)
