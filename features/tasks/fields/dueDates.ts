import { addDays, format, isValid, parse, startOfToday } from 'date-fns'

/** Pickers exchange local days as "yyyy-MM-dd"; a task holds the instant of that day's local midnight. */
const DAY = 'yyyy-MM-dd'
const SOON = 48 * 60 * 60_000

/** Nothing for a text that names no day. */
export function parseDay(day: string | null): Date | undefined {
  const date = day ? parse(day, DAY, startOfToday()) : undefined
  return date && isValid(date) ? date : undefined
}

export const dayOf = (date: Date): string => format(date, DAY)

/** The day that comes so many days after today. */
export const dayFromToday = (days: number): string => dayOf(addDays(startOfToday(), days))

export function dayOfDueDate(dueDate: string | null): string | null {
  const date = dueDate ? new Date(dueDate) : null
  return date && isValid(date) ? dayOf(date) : null
}

export function dueDateOfDay(day: string | null): string | null {
  return parseDay(day)?.toISOString() ?? null
}

/** "May 15" */
export const formatDueDate = (date: string | Date): string => format(date, 'MMM d')

/** What is due today is not late yet. */
export const isOverdue = (date: string | Date): boolean => new Date(date) < startOfToday()

export function isDueSoon(date: string | Date): boolean {
  return !isOverdue(date) && new Date(date).getTime() - Date.now() <= SOON
}
