import { format, startOfWeek, subDays, subWeeks } from 'date-fns'
import type { Directory } from './directory.ts'
import { Refusal, type WebServer } from './webServer.ts'

/** How many days a period covers, and how busy it was beside the one before. */
const periods: Record<string, { days: number; growth: number }> = {
  today: { days: 1, growth: 17 / 16 },
  week: { days: 7, growth: 15 / 16 },
  month: { days: 30, growth: 1.12 },
  quarter: { days: 90, growth: 1 },
}

const CALLS_A_DAY = [6, 142, 156, 131, 149, 118, 11]
/** The share of each hour, from midnight on: nobody calls at lunch. */
const HOURS = [0, 0, 0, 0, 0, 0, 0, 2, 6, 15, 18, 16, 0, 10, 13, 10, 7, 3]
const DEPARTED = 'f3a0c1d2-0000-4000-8000-0000000000ff'

/** The company's call figures, made up anew from the day on which they are asked for. */
export class Reports {
  readonly #directory: Directory

  constructor(directory: Directory) {
    this.#directory = directory
  }

  serve(web: WebServer): void {
    const periodOf = (query: URLSearchParams) => {
      const period = periods[query.get('range') ?? '']
      if (!period) throw new Refusal(400, { error: `There is no range "${query.get('range')}".` })
      return period
    }
    const on = (path: string, answer: (period: { days: number; growth: number }) => object) =>
      web.on(`GET /api/v1/${path}`, ({ query, user }) => {
        if (!user.roles.some(role => /ADMIN/.test(role))) throw new Refusal(403, { error: 'Admins only' })
        return answer(periodOf(query))
      })

    const daysOf = (days: number) =>
      Array.from({ length: days }, (_, index) => subDays(new Date(), days - 1 - index)).map(date => ({
        date,
        calls: CALLS_A_DAY[date.getDay()]!,
      }))
    const total = (days: number) => daysOf(days).reduce((sum, { calls }) => sum + calls, 0)

    on('summary', ({ days, growth }) => {
      const calls = total(days)
      return { summary: summaryOf(calls, 222, 6), previous: summaryOf(Math.round(calls / growth), 229, 6) }
    })
    on('daily', ({ days }) => ({
      days: daysOf(Math.min(days, 30)).map(({ date, calls }) => ({
        day: format(date, 'yyyy-MM-dd'),
        inbound: Math.round(calls * 0.55),
        outbound: Math.round(calls * 0.33),
        missed: Math.round(calls * 0.12),
      })),
    }))
    on('hourly', ({ days }) => ({
      hours: Array.from({ length: 24 }, (_, hour) => ({
        hour,
        totalCalls: Math.round((total(days) * (HOURS[hour] ?? 0)) / 100),
      })),
    }))
    on('trend', () => ({
      points: Array.from({ length: 13 }, (_, index) => ({
        bucket: format(startOfWeek(subWeeks(new Date(), 12 - index), { weekStartsOn: 1 }), 'yyyy-MM-dd'),
        totalCalls: 560 + index * 14 + ((index * 37) % 90),
      })),
    }))
    on('outcomes', ({ days }) => ({
      outcomes: [
        ['connected', 78, 0],
        ['missed', 12, 0.05],
        ['no answer', 8, 0],
        ['transferred', 2, 0],
      ].map(([outcome, pct, voicemails]) => ({
        outcome,
        pct,
        totalCalls: Math.round((total(days) * Number(pct)) / 100),
        voicemails: Math.round(total(days) * Number(voicemails)),
      })),
    }))
    on('agents', ({ days }) => {
      const calls = total(days)
      const agents = [...this.#directory.members.map(({ uuid }) => uuid), DEPARTED].map((userUuid, index) => {
        const totalCalls = Math.round((calls * (0.98 - index * 0.02)) / 9)
        const avgTalkSeconds = 125 + index * 21.5
        return {
          userUuid,
          totalCalls,
          inbound: Math.round(totalCalls * 0.6),
          outbound: Math.round(totalCalls * 0.33),
          internal: Math.round(totalCalls * 0.07),
          avgTalkSeconds,
          talkSeconds: totalCalls * avgTalkSeconds,
        }
      })
      return { agents, coverage: { attributedCalls: Math.round(calls * 0.98), totalCalls: calls } }
    })
  }
}

function summaryOf(totalCalls: number, avgTalkSeconds: number, agents: number) {
  const part = (share: number) => Math.round(totalCalls * share)
  return {
    totalCalls,
    inbound: part(0.55),
    outbound: part(0.33),
    internal: part(0.04),
    answered: part(0.8),
    connected: part(0.78),
    missed: part(0.12),
    voicemails: part(0.05),
    recordings: part(0.4),
    talkSeconds: part(0.78) * avgTalkSeconds,
    avgTalkSeconds,
    avgWaitSeconds: 11.4,
    agents,
    connectRate: totalCalls ? 78 : null,
    missedRate: totalCalls ? 12 : null,
  }
}
