import type { LucideIcon } from 'lucide-react'
import { Fragment, useCallback, useEffect, useRef, useState } from 'react'
import { captureException } from '@/core/captureException'
import { useNativeContextMenu } from '@/core/desktop/nativeContextMenu'
import { DropdownMenuItem, DropdownMenuSeparator } from './DropdownMenu'
import { type Point, PointerMenu } from './PointerMenu'

export interface RowMenuEntry {
  id: string
  label: string
  Icon: LucideIcon
  /** The point is where the user chose it. */
  onClick(point: Point): void
  isDisabled?: boolean
  isDestructive?: boolean
  /** Draws a line above it. */
  startsGroup?: boolean
}

/** The entries inside the page. */
export function RowMenuItems({ entries }: { entries: readonly RowMenuEntry[] }) {
  return entries.map(({ id, label, Icon, onClick, isDisabled, isDestructive, startsGroup }) => (
    <Fragment key={id}>
      {startsGroup && <DropdownMenuSeparator />}
      <DropdownMenuItem
        variant={isDestructive ? 'destructive' : 'default'}
        disabled={isDisabled}
        onSelect={({ target }) => {
          const { left: x, top: y } = (target as Element).getBoundingClientRect()
          onClick({ x, y })
        }}
      >
        <Icon />
        {label}
      </DropdownMenuItem>
    </Fragment>
  ))
}

/**
 * The menu of a row: the system's own, or in a browser one at the given place. The system's has icons where
 * `drawIcon` makes pictures of them.
 */
export function useRowMenu<Row>(
  entriesFor: (row: Row) => readonly RowMenuEntry[],
  className?: string,
  drawIcon?: (Icon: LucideIcon) => Promise<string>,
) {
  const showNativeMenu = useNativeContextMenu()
  const [entries, setEntries] = useState<readonly RowMenuEntry[]>([])
  const [place, setPlace] = useState<Point | null>(null)

  const latest = useRef({ entriesFor, drawIcon })
  useEffect(() => {
    latest.current = { entriesFor, drawIcon }
  })

  const open = useCallback(
    async (row: Row, point: Point) => {
      const { entriesFor, drawIcon } = latest.current
      const chosenFrom = entriesFor(row)
      try {
        const items = await Promise.all(
          chosenFrom.map(async ({ id, label, Icon, onClick, isDisabled, startsGroup }) => [
            ...(startsGroup ? [{ type: 'separator' } as const] : []),
            { id, label, onClick: () => onClick(point), enabled: !isDisabled, icon: await drawIcon?.(Icon) },
          ]),
        )
        if (await showNativeMenu(items.flat())) return
        setEntries(chosenFrom)
        setPlace(point)
      } catch (error) {
        captureException(error, { tags: { module: 'menu' } })
      }
    },
    [showNativeMenu],
  )

  const element = (
    <PointerMenu point={place} onClose={() => setPlace(null)} className={className}>
      <RowMenuItems entries={entries} />
    </PointerMenu>
  )
  return { open, element }
}
