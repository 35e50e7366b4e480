import { config } from '@/core/config'
import { createServiceClient } from '@/core/services/serviceClients'

/** Where a period begins and ends is the service's matter. */
export type AnalyticsRange = 'today' | 'week' | 'month' | 'quarter'

export interface ReportSummary {
  totalCalls: number
  inbound: number
  outbound: number
  internal: number
  answered: number
  connected: number
  missed: number
  voicemails: number
  recordings: number
  talkSeconds: number
  avgTalkSeconds: number
  avgWaitSeconds: number
  /** With calls in the period. */
  agents: number
  /** In percent, 72.5 for example; null without calls. */
  connectRate: number | null
  missedRate: number | null
}

export const EMPTY_SUMMARY: ReportSummary = {
  totalCalls: 0,
  inbound: 0,
  outbound: 0,
  internal: 0,
  answered: 0,
  connected: 0,
  missed: 0,
  voicemails: 0,
  recordings: 0,
  talkSeconds: 0,
  avgTalkSeconds: 0,
  avgWaitSeconds: 0,
  agents: 0,
  connectRate: null,
  missedRate: null,
}

export interface DailyPoint {
  /** "2026-05-11" */
  day: string
  inbound: number
  outbound: number
  missed: number
}

export interface HourlyPoint {
  /** 0 to 23. */
  hour: number
  totalCalls: number
}

export interface TrendPoint {
  /** The day on which the week begins, as in `DailyPoint`. */
  bucket: string
  totalCalls: number
}

export interface OutcomeShare {
  /** "connected", "missed", "no answer", or one that the service has added. */
  outcome: string
  pct: number
  totalCalls: number
  voicemails: number
}

export interface AgentStats {
  userUuid: string
  totalCalls: number
  inbound: number
  outbound: number
  internal: number
  avgTalkSeconds: number
  talkSeconds: number
}

export interface AgentCoverage {
  /** Calls that could be tied to a user. */
  attributedCalls: number
  totalCalls: number
}

const http = createServiceClient(config.api.reportsUrl)

function timeZone(): string {
  try {
    return Intl.DateTimeFormat().resolvedOptions().timeZone || 'UTC'
  } catch {
    return 'UTC'
  }
}

async function ask(path: string, range: AnalyticsRange, signal: AbortSignal, more = {}) {
  const params = { range, tz: timeZone(), ...more }
  return (await http.get(`/api/v1/${path}`, { params, signal })).data ?? {}
}

const listIn = <T>(value: unknown): T[] => (Array.isArray(value) ? value : [])

/** The company's call figures. */
export const reportsClient = {
  fetchSummary: (
    range: AnalyticsRange,
    signal: AbortSignal,
  ): Promise<{ summary?: ReportSummary; previous?: ReportSummary }> => ask('summary', range, signal),
  fetchDaily: async (range: AnalyticsRange, signal: AbortSignal) =>
    listIn<DailyPoint>((await ask('daily', range, signal)).days),
  fetchHourly: async (range: AnalyticsRange, signal: AbortSignal) =>
    listIn<HourlyPoint>((await ask('hourly', range, signal)).hours),
  fetchTrend: async (range: AnalyticsRange, signal: AbortSignal) =>
    listIn<TrendPoint>((await ask('trend', range, signal)).points),
  fetchOutcomes: async (range: AnalyticsRange, signal: AbortSignal) =>
    listIn<OutcomeShare>((await ask('outcomes', range, signal)).outcomes),

  async fetchAgents(range: AnalyticsRange, signal: AbortSignal, limit = 25) {
    const { agents, coverage } = await ask('agents', range, signal, { limit })
    return {
      agents: listIn<AgentStats>(agents),
      coverage: (coverage ?? { attributedCalls: 0, totalCalls: 0 }) as AgentCoverage,
    }
  },
}
