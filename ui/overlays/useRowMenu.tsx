import type { LucideIcon } from 'lucide-react'
import { Fragment, useCallback, useEffect, useRef, useState } from 'react'
import { useNativeContextMenu } from '@/core/desktop/nativeContextMenu'
import { DropdownMenuItem, DropdownMenuSeparator } from './DropdownMenu'
import { type Point, PointerMenu } from './PointerMenu'

interface RowMenuEntry {
  id: string
  label: string
  Icon: LucideIcon
  onClick(): void
  isDisabled?: boolean
  isDestructive?: boolean
  /** Draws a line above it. */
  startsGroup?: boolean
}

/** The menu of a row: the system's own, or in a browser one at the given place. */
export function useRowMenu<Row>(entriesFor: (row: Row) => readonly RowMenuEntry[], className?: string) {
  const showNativeMenu = useNativeContextMenu()
  const [opened, setOpened] = useState<{ row: Row; point: Point } | null>(null)
  const [isOpen, setOpen] = useState(false)

  const latest = useRef(entriesFor)
  useEffect(() => {
    latest.current = entriesFor
  })

  const open = useCallback(
    async (row: Row, point: Point) => {
      const items = latest
        .current(row)
        .flatMap(({ id, label, onClick, isDisabled, startsGroup }) => [
          ...(startsGroup ? [{ type: 'separator' } as const] : []),
          { id, label, onClick, enabled: !isDisabled },
        ])
      if (await showNativeMenu(items)) return
      setOpened({ row, point })
      setOpen(true)
    },
    [showNativeMenu],
  )

  const element = (
    <PointerMenu
      point={isOpen && opened ? opened.point : null}
      onClose={() => setOpen(false)}
      className={className}
    >
      {opened &&
        entriesFor(opened.row).map(({ id, label, Icon, onClick, isDisabled, isDestructive, startsGroup }) => (
          <Fragment key={id}>
            {startsGroup && <DropdownMenuSeparator />}
            <DropdownMenuItem
              variant={isDestructive ? 'destructive' : 'default'}
              disabled={isDisabled}
              onSelect={onClick}
            >
              <Icon />
              {label}
            </DropdownMenuItem>
          </Fragment>
        ))}
    </PointerMenu>
  )
  return { open, element }
}
