import type { CalendarEvent } from '../calendarRecords'

export const holdsMeetLink = (text: string | undefined) => /meet\.google\.com/i.test(text ?? '')

/** The address of the event's meeting, wherever the provider wrote it. */
export function findMeetLink({ conferenceUrl, description, location }: CalendarEvent): string | undefined {
  const text = [conferenceUrl, description, location].join('\n')
  const address = /https?:\/\/meet\.google\.com[^\s<>"']*/i.exec(text)?.[0]
  if (address) return address
  const bare = /meet\.google\.com\/[a-z\d-]+/i.exec(text)?.[0]
  return bare && `https://${bare}`
}
