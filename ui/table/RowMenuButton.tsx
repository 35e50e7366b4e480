import { Ellipsis } from 'lucide-react'
import { cn } from '@/core/cn'
import { IconButton } from '../controls/IconButton'
import type { Point } from '../overlays/PointerMenu'

interface RowMenuButtonProps {
  /** Of what the row shows. */
  name: string
  tabIndex: number
  onOpen(point: Point): void
  className?: string
}

/** Opens the menu of a row below itself. It is seen only while the pointer or the focus is there. */
export function RowMenuButton({ name, tabIndex, onOpen, className }: RowMenuButtonProps) {
  return (
    <IconButton
      label={`Actions for ${name}`}
      aria-haspopup="menu"
      tabIndex={tabIndex}
      onClick={({ currentTarget }) => {
        const { left, bottom } = currentTarget.getBoundingClientRect()
        onOpen({ x: left, y: bottom + 4 })
      }}
      onDoubleClick={event => event.stopPropagation()}
      className={cn(
        'opacity-0 group-focus-within:opacity-100 group-hover:opacity-100 focus-visible:opacity-100',
        className,
      )}
    >
      <Ellipsis />
    </IconButton>
  )
}
