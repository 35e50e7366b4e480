import type { CalendarEvent, CalendarSource } from './calendarRecords'

/** What stands in for the calendar service in a build without services; empty in any other. */
export const cannedCalendar = {
  calendars: [] as readonly CalendarSource[],
  events: [] as readonly CalendarEvent[],
  /** The day on which everything happens there. */
  today: new Date(2026, 4, 15),
}
