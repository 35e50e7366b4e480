import { CalendarClock, type LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { cn } from '@/core/cn'
import { formatDueDate, isDueSoon, isOverdue } from './dueDates'

interface TaskFactProps {
  Icon: LucideIcon
  /** What it counts, where the number alone would not say it. */
  label?: string
  className?: string
  children: ReactNode
}

/** A small fact of a task: an icon and a number or a day. */
export const TaskFact = ({ Icon, label, className, children }: TaskFactProps) => (
  <span title={label} className={cn('inline-flex shrink-0 items-center gap-1 tabular-nums', className)}>
    <Icon aria-hidden className="size-3.5" />
    {label ? (
      <>
        <span aria-hidden>{children}</span>
        <span className="sr-only">{label}</span>
      </>
    ) : (
      children
    )}
  </span>
)

interface DueDateFactProps {
  date: string
  /** What is due soon stands out too. */
  marksSoon?: boolean
}

export const DueDateFact = ({ date, marksSoon = true }: DueDateFactProps) => (
  <TaskFact
    Icon={CalendarClock}
    className={cn(
      isOverdue(date) ? 'font-medium text-destructive' : marksSoon && isDueSoon(date) && 'text-hold',
    )}
  >
    {formatDueDate(date)}
  </TaskFact>
)
