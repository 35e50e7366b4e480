import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { dayFromToday, dayOfDueDate, dueDateOfDay, isDueSoon, isOverdue } from './dueDates'

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2026, 2, 6, 15) })
})
afterEach(() => {
  vi.useRealTimers()
})

it.each([
  ['2026-03-05', 'overdue'],
  ['2026-03-06', 'soon'],
  ['2026-03-08', 'soon'],
  ['2026-03-09', 'later'],
])('a task due on %s is %s', (day, state) => {
  const due = dueDateOfDay(day)!
  expect(isOverdue(due) ? 'overdue' : isDueSoon(due) ? 'soon' : 'later').toBe(state)
  expect(dayOfDueDate(due)).toBe(day)
})

it('counts calendar days, and knows which there are', () => {
  vi.setSystemTime(new Date(2026, 1, 26, 23, 59))
  expect(dayFromToday(7)).toBe('2026-03-05')
  expect(dueDateOfDay('2026-02-30')).toBeNull()
})
