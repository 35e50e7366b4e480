import { defaultAnimateLayoutChanges, useSortable } from '@dnd-kit/sortable'
import { memo, type ReactNode } from 'react'
import { cn } from '@/core/cn'
import { HELD_OPACITY } from '@/ui/lists/dragLook'
import { useTaskPermission } from '../../taskPermissionsStore'
import { TaskCardBody } from './TaskCardBody'

interface TaskCardProps {
  id: string
  /** In its column, from 0. */
  index: number
  isTabStop: boolean
  /** Takes the element, to know its height. */
  measure(element: Element | null): void
  onDelete(id: string): void
}

export const TaskCard = memo(function TaskCard({ id, index, isTabStop, measure, onDelete }: TaskCardProps) {
  return (
    <CardPlace id={id} index={index} measure={measure}>
      <TaskCardBody id={id} isTabStop={isTabStop} onDelete={onDelete} />
    </CardPlace>
  )
})

type CardPlaceProps = Pick<TaskCardProps, 'id' | 'index' | 'measure'> & { children: ReactNode }

/** Follows every step of a drag on the board; what stands in it is not drawn again. */
function CardPlace({ id, index, measure, children }: CardPlaceProps) {
  const canUpdate = useTaskPermission('task.update')
  const { setNodeRef, listeners, transform, transition, isDragging } = useSortable({
    id,
    disabled: !canUpdate,
    animateLayoutChanges: change => change.isSorting || defaultAnimateLayoutChanges(change),
  })
  return (
    <li
      ref={element => {
        setNodeRef(element)
        measure(element)
      }}
      data-index={index}
      {...listeners}
      style={{
        transform: transform ? `translate(${transform.x}px, ${transform.y}px)` : undefined,
        transition,
        opacity: isDragging ? HELD_OPACITY : undefined,
      }}
      // The gap belongs to the card: a drag must not fall through it onto the column.
      className={cn('pb-2', canUpdate && 'touch-none')}
    >
      {children}
    </li>
  )
}

/** The copy that follows the pointer. */
export const TaskCardOverlay = ({ id }: { id: string }) => <TaskCardBody id={id} isOverlay />
