import { useDraggable, useDroppable } from '@dnd-kit/core'
import type { KeyboardEvent } from 'react'
import type { ToolbarItem } from './toolbarItems'

interface ChipDrag {
  item: ToolbarItem
  /** With Alt and an arrow key, a place in that direction. */
  onStep(item: ToolbarItem, step: -1 | 1): void
}

/** Makes a chip movable, by the pointer and by keys, and a place where others can be dropped. */
export function useDraggableChip({ item, onStep }: ChipDrag) {
  const { setNodeRef: setDragRef, listeners, isDragging } = useDraggable({ id: item.key, data: item })
  const { setNodeRef: setDropRef, isOver, active } = useDroppable({ id: item.key, data: item })
  return {
    isDragging,
    /** Something that fits is held over it. */
    isTarget: isOver && active?.id !== item.key,
    props: {
      ref(node: HTMLElement | null) {
        setDragRef(node)
        setDropRef(node)
      },
      ...listeners,
      'aria-keyshortcuts': 'Alt+ArrowLeft Alt+ArrowRight',
      onKeyDown(event: KeyboardEvent) {
        const step = { ArrowLeft: -1, ArrowRight: 1 }[event.key] as -1 | 1 | undefined
        if (!event.altKey || !step) return
        event.preventDefault()
        onStep(item, step)
      },
    },
  }
}
