import { cn } from '@/core/cn'
import type { TaskPriority } from '../taskRecords'
import { PRIORITY_LABELS, PRIORITY_META } from './priorities'

/** A priority to choose, with its flag. */
export function PriorityName({ priority }: { priority: TaskPriority }) {
  const { Icon, iconClass } = PRIORITY_META[priority]
  return (
    <>
      <Icon className={cn('size-4', iconClass)} />
      {PRIORITY_LABELS[priority]}
    </>
  )
}
