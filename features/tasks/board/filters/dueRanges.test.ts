import { afterEach, expect, it, vi } from 'vitest'
import { dueRangeLabel, dueRanges } from './dueRanges'

afterEach(() => void vi.useRealTimers())

it('knows a chosen range by its name until midnight', () => {
  vi.useFakeTimers({ now: new Date(2026, 1, 26, 23, 59) })
  const chosen = dueRanges.map(({ range }) => range())
  expect(chosen).toEqual([
    { dueAfter: undefined, dueBefore: '2026-02-25' },
    { dueAfter: '2026-02-26', dueBefore: '2026-02-26' },
    { dueAfter: '2026-02-26', dueBefore: '2026-03-05' },
  ])
  expect(chosen.map(dueRangeLabel)).toEqual(['Overdue', 'Due today', 'Due this week'])
  vi.setSystemTime(new Date(2026, 1, 27))
  expect(chosen.map(dueRangeLabel)).toEqual([undefined, undefined, undefined])
})
