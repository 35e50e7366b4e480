import { createEvent, updateEvent } from './calendarClient'
import { type CalendarEventPatch, invitedGuest } from './calendarRecords'
import type { NewEventInput } from './NewEventForm'

export interface NewEvent {
  title: string
  calendarId: string
  start: Date
  end: Date
  allDay: boolean
  description?: string
  /** E-mail addresses. */
  attendees: readonly string[]
}

/** Has the service make an event. */
export const sendNewEvent = ({ title, attendees, ...event }: NewEvent) =>
  createEvent({ ...event, summary: title, attendees: attendees.map(email => ({ email })) })

/** Has the service change an event. */
export const sendChanges = (calendarId: string, eventId: string, { title, ...changes }: CalendarEventPatch) =>
  updateEvent(calendarId, eventId, { summary: title, ...changes })

interface EventWriter {
  create(event: NewEvent): Promise<{ id: string }>
  update(calendarId: string, eventId: string, changes: CalendarEventPatch): Promise<unknown>
}

/**
 * Puts one event into each chosen calendar. When some refuse it, the next attempt makes up for them:
 * where the event stands already it takes over what was changed meanwhile, and no second one appears.
 */
export function newEventSaver({ create, update }: EventWriter) {
  const saved = new Map<string, { id: string; allDay: boolean; text: string }>()

  return async function save(input: NewEventInput): Promise<void> {
    const { title, start, end, allDay, calendarIds, guests, url } = input
    const description = [url, input.description].filter(Boolean).join('\n')
    const text = JSON.stringify([title, start, end, allDay, description, guests])

    async function saveIn(calendarId: string) {
      const known = saved.get(calendarId)
      if (known?.text === text) return
      // The service cannot make a whole day of some hours.
      if (known?.id && known.allDay === allDay) {
        const attendees = guests.map(invitedGuest)
        await update(calendarId, known.id, { title, start, end, description, attendees })
        saved.set(calendarId, { ...known, text })
        return
      }
      const event = { title, calendarId, start, end, allDay, attendees: guests }
      const { id } = await create({ ...event, description: description || undefined })
      saved.set(calendarId, { id, allDay, text })
    }

    const outcomes = await Promise.allSettled(calendarIds.map(saveIn))
    const failed = outcomes.find(outcome => outcome.status === 'rejected')
    if (failed) throw failed.reason ?? new Error()
  }
}
