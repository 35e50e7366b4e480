import { formatTimeAs } from '@/core/text/eventTime'

const dayMonth = new Intl.DateTimeFormat('en-US', { month: 'short', day: 'numeric' })
const weekday = new Intl.DateTimeFormat('en-US', { weekday: 'long' })
const date = { weekday: 'short', month: 'short', day: 'numeric' } as const
const shortDate = new Intl.DateTimeFormat('en-US', date)
const fullDate = new Intl.DateTimeFormat('en-US', { ...date, year: 'numeric' })
const clock = new Intl.DateTimeFormat('en-US', { hour: 'numeric', minute: '2-digit' })
const evenClock = new Intl.DateTimeFormat('en-US', { hour: '2-digit', minute: '2-digit' })

type Time = string | null | undefined

/** Nothing for a message without a time, or with one that is none. */
function dateOf(time: Time): Date | null {
  const date = new Date(time ?? '')
  return Number.isNaN(date.getTime()) ? null : date
}

const midnight = (date: Date) => new Date(date.getFullYear(), date.getMonth(), date.getDate()).getTime()

/** Whole calendar days; a day of the clock change has 23 or 25 hours. */
const daysAgo = (date: Date) => Math.round((midnight(new Date()) - midnight(date)) / 86_400_000)

/** Equal for two messages of one calendar day. */
export const dayOf = (time: Time) => dateOf(time)?.toDateString() ?? ''

/** "Today", "Yesterday" or "Dec 23". */
export function dayLabel(time: Time): string {
  const date = dateOf(time)
  if (!date) return 'Unknown'
  return ['Today', 'Yesterday'][daysAgo(date)] ?? dayMonth.format(date)
}

/** "Today", "Yesterday", "Monday", "Wed, Dec 23" or "Mon, Dec 23, 2024". */
export function separatorLabel(time: Time): string {
  const date = dateOf(time)
  if (!date) return 'Unknown'
  const days = daysAgo(date)
  if (days >= 0 && days < 2) return dayLabel(time)
  if (days >= 2 && days < 7) return weekday.format(date)
  return (date.getFullYear() === new Date().getFullYear() ? shortDate : fullDate).format(date)
}

/** "3:05 PM" */
export const bubbleTime = (time: Time) => formatTimeAs(clock, time)

/** "03:05 PM", which stands in columns. */
export const rowTime = (time: Time) => formatTimeAs(evenClock, time)

/** "3:05 PM" today, else "Dec 23 at 3:05 PM". */
export function shortTime(time: Time): string {
  const date = dateOf(time)
  if (!date) return ''
  return daysAgo(date) === 0 ? clock.format(date) : `${dayMonth.format(date)} at ${clock.format(date)}`
}

/** "Wed, Dec 23, 2026 at 3:05 PM" */
export function longTime(time: Time): string {
  const date = dateOf(time)
  return date ? `${fullDate.format(date)} at ${clock.format(date)}` : ''
}
