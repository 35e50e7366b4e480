import { dayFromToday } from '../../fields/dueDates'
import type { TaskFilters } from '../../taskRecords'

type DueRange = Pick<TaskFilters, 'dueAfter' | 'dueBefore'>

/** Both days count. */
export const dueRanges = [
  { label: 'Overdue', range: (): DueRange => ({ dueAfter: undefined, dueBefore: dayFromToday(-1) }) },
  { label: 'Due today', range: (): DueRange => ({ dueAfter: dayFromToday(0), dueBefore: dayFromToday(0) }) },
  {
    label: 'Due this week',
    range: (): DueRange => ({ dueAfter: dayFromToday(0), dueBefore: dayFromToday(7) }),
  },
] as const

export const noDueRange: DueRange = { dueAfter: undefined, dueBefore: undefined }

export const hasDueRange = ({ dueAfter, dueBefore }: DueRange): boolean => Boolean(dueAfter || dueBefore)

/** The name of a range as it would be chosen today; none for any other. */
export const dueRangeLabel = ({ dueAfter, dueBefore }: DueRange): string | undefined =>
  dueRanges.find(({ range }) => {
    const { dueAfter: after, dueBefore: before } = range()
    return dueAfter === after && dueBefore === before
  })?.label
