import { MOCK_CALENDARS, MOCK_EVENTS } from '../../canned/data/calendar.ts'
import type { Realtime } from './realtime.ts'
import { type Body, type Exchange, invalid, notFound, type WebServer } from './webServer.ts'

interface Calendar {
  id: string
  name: string
  color: string
  timeZone: string
  primary: boolean
  source: 'local' | 'google'
  accountEmail: string | null
}

interface CalendarEvent {
  id: string
  calendarId: string
  summary: string
  description: string | null
  location: string | null
  allDay: boolean
  start: string
  end: string
  timeZone: string
  status: string
  attendees: { email: string; displayName: string | null; responseStatus: string }[]
  conferenceUrl: string | null
}

const { timeZone } = Intl.DateTimeFormat().resolvedOptions()

/** The calendars, which all members share here, and a connected account that never has news. */
export class Calendars {
  readonly calendars: Calendar[] = MOCK_CALENDARS.map(({ id, name, color }, index) => ({
    ...{ id, name, color, timeZone, primary: index === 0 },
    source: 'local',
    accountEmail: null,
  }))
  readonly events: CalendarEvent[] = MOCK_EVENTS.map(event => ({
    id: event.id,
    calendarId: event.calendarId,
    summary: event.title,
    description: event.description ?? null,
    location: event.location ?? null,
    allDay: event.allDay,
    start: event.start.toISOString(),
    end: event.end.toISOString(),
    timeZone,
    status: { scheduled: 'confirmed', conflicted: 'tentative', cancelled: 'cancelled' }[event.status],
    attendees: [],
    conferenceUrl: null,
  }))
  readonly #notifier: Realtime

  constructor(notifier: Realtime) {
    this.#notifier = notifier
  }

  serve(web: WebServer): void {
    web.on('GET /api/calendars', () => ({ items: this.calendars }))
    web.on('POST /api/calendars', ({ body: { name, color, timeZone }, afterwards }) => {
      if (!name?.trim()) throw invalid('name', 'This value should not be blank.')
      const id = crypto.randomUUID()
      const calendar: Calendar = {
        ...{ id, name, color, timeZone },
        primary: false,
        source: 'local',
        accountEmail: null,
      }
      this.calendars.push(calendar)
      afterwards(() => this.#notifier.send('calendar.calendars.changed', {}))
      return calendar
    })

    web.on('GET /api/events', exchange => ({ ...page(exchange, this.events), sync: { state: 'ready' } }))
    web.on('GET /api/events/search', ({ query }) => {
      const words = query.get('q')?.toLowerCase() ?? ''
      return { items: this.events.filter(({ summary }) => summary.toLowerCase().includes(words)) }
    })
    web.on('POST /api/events/sync', () => ({ sync: { state: 'ready' } }))
    web.on('POST /api/calendars/:id/sync', () => ({}))

    web.on('GET /api/calendars/:id/events', exchange => {
      const { id } = this.#calendar(exchange)
      return page(
        exchange,
        this.events.filter(({ calendarId }) => calendarId === id),
      )
    })
    web.on('POST /api/calendars/:id/events', exchange => {
      const event: CalendarEvent = {
        ...blank,
        ...checked(exchange.body),
        id: crypto.randomUUID(),
        calendarId: this.#calendar(exchange).id,
      }
      this.events.push(event)
      this.#tell(exchange)
      return event
    })
    web.on('PATCH /api/calendars/:id/events/:event', exchange => {
      const event = Object.assign(this.#event(exchange), exchange.body)
      this.#tell(exchange)
      return event
    })
    web.on('DELETE /api/calendars/:id/events/:event', exchange => {
      this.events.splice(this.events.indexOf(this.#event(exchange)), 1)
      this.#tell(exchange)
    })

    web.on('GET /api/sync/connections', () => ({ items: [] }))
  }

  #calendar({ params }: Exchange): Calendar {
    const calendar = this.calendars.find(({ id }) => id === params.id)
    if (!calendar) throw notFound()
    return calendar
  }

  #event({ params }: Exchange): CalendarEvent {
    const event = this.events.find(({ id, calendarId }) => id === params.event && calendarId === params.id)
    if (!event) throw notFound()
    return event
  }

  #tell({ afterwards }: Exchange): void {
    afterwards(() => this.#notifier.send('calendar.events.changed', {}))
  }
}

const blank = { description: null, location: null, status: 'confirmed', attendees: [], conferenceUrl: null }

function checked(body: Body) {
  const { summary, start, end, allDay, timeZone } = body
  if (!summary?.trim()) throw invalid('summary', 'This value should not be blank.')
  if (!(Date.parse(end) >= Date.parse(start))) throw invalid('end', 'An event cannot end before it starts.')
  return { ...body, summary, start, end, allDay, timeZone }
}

/** Events of the asked time, page by page; the cursor counts those that came before. */
function page({ query }: Exchange, events: readonly CalendarEvent[]) {
  const from = Date.parse(query.get('timeMin') ?? '') || 0
  const to = Date.parse(query.get('timeMax') ?? '') || Number.POSITIVE_INFINITY
  const found = events.filter(({ start, end }) => Date.parse(end) >= from && Date.parse(start) < to)
  const first = Number(query.get('cursor'))
  const next = first + Number(query.get('pageSize') ?? 50)
  return { items: found.slice(first, next), nextCursor: next < found.length ? String(next) : null }
}
