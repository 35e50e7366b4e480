import { differenceInCalendarDays, format, isThisYear } from 'date-fns'
import type { InboxThread } from '../emailRecords'

const dateOf = (time: string | null | undefined) => {
  const date = new Date(time ?? '')
  return Number.isNaN(date.getTime()) ? null : date
}

/** For a row: "3:07 PM", "Yesterday", "Monday", "Mar 5" or "Mar 5, 2023". */
export function formatEmailListTime(time: string | null | undefined): string {
  const date = dateOf(time)
  if (!date) return '—'
  const days = differenceInCalendarDays(new Date(), date)
  if (days === 0) return format(date, 'h:mm a')
  if (days === 1) return 'Yesterday'
  if (days >= 2 && days <= 6) return format(date, 'EEEE')
  return format(date, isThisYear(date) ? 'MMM d' : 'MMM d, yyyy')
}

// The reader writes times as the user's system does.

export function formatEmailClockTime(time: string): string {
  return dateOf(time)?.toLocaleTimeString(undefined, { hour: 'numeric', minute: '2-digit' }) ?? '—'
}

export function formatEmailFullTime(time: string | null | undefined): string | null {
  return dateOf(time)?.toLocaleString(undefined, { dateStyle: 'medium', timeStyle: 'short' }) ?? null
}

/** Units, how many of the one before they hold, and from how many on the next is used. */
const units: readonly [Intl.RelativeTimeFormatUnit, seconds: number, below: number][] = [
  ['second', 1, 60],
  ['minute', 60, 60],
  ['hour', 3600, 24],
  ['day', 86_400, 7],
  ['week', 604_800, 5],
  ['month', 2_592_000, 12],
  ['year', 31_536_000, Number.POSITIVE_INFINITY],
]

export function formatEmailRelativeTime(time: string): string {
  const date = dateOf(time)
  if (!date) return ''
  const seconds = (date.getTime() - Date.now()) / 1000
  const inUnit = (length: number) => Math.round(seconds / length)
  const [unit, length] = units.find(([, length, below]) => Math.abs(inUnit(length)) < below)!
  return new Intl.RelativeTimeFormat(undefined, { numeric: 'auto' }).format(inUnit(length), unit)
}

function dayLabel(time: string): string {
  const date = dateOf(time)
  if (!date) return 'Older'
  const days = differenceInCalendarDays(new Date(), date)
  if (days <= 0) return 'Today'
  if (days === 1) return 'Yesterday'
  if (days <= 6) return 'This week'
  return format(date, isThisYear(date) ? 'MMMM' : 'MMMM yyyy')
}

/** Runs of the same day, week or month, in the order of the list. */
export function groupThreadsByDate<Thread extends Pick<InboxThread, 'latestMessageAt'>>(
  threads: readonly Thread[],
) {
  const groups: { label: string; threads: Thread[] }[] = []
  for (const thread of threads) {
    const label = dayLabel(thread.latestMessageAt)
    const last = groups.at(-1)
    if (last?.label === label) last.threads.push(thread)
    else groups.push({ label, threads: [thread] })
  }
  return groups
}
