import { ChevronDown, ChevronUp } from 'lucide-react'
import { type KeyboardEvent, type PointerEvent, useRef } from 'react'
import { cn } from '@/core/cn'
import { TableCell } from './TableRow'
import { type Column, leastWidth, type TableColumns } from './useTableColumns'

/** Sorts a column at a click; dragging moves it, dragging its edge resizes it. */
export function TableHeader<Row>({ table }: { table: TableColumns<Row> }) {
  const row = useRef<HTMLDivElement>(null)
  return (
    // biome-ignore lint/a11y/useSemanticElements: a table's row cannot share out its width by a grid
    // biome-ignore lint/a11y/useFocusableInteractive: its buttons take the focus
    <div
      ref={row}
      role="row"
      style={table.rowStyle}
      className="sticky top-0 z-10 h-7.5 shrink-0 border-b border-border bg-card text-2xs font-medium text-muted-foreground"
    >
      {table.columns.map(column => (
        <TableCell
          key={column.id}
          role="columnheader"
          table={table}
          column={column}
          className={column.sortKey ? undefined : 'justify-end'}
          aria-sort={table.sorting?.id === column.id ? table.sorting.direction : undefined}
        >
          {column.sortKey ? <HeaderButton table={table} column={column} /> : column.header}
          {!column.isFixed && <ResizeHandle row={row} table={table} column={column} />}
        </TableCell>
      ))}
    </div>
  )
}

interface HeaderProps<Row> {
  table: TableColumns<Row>
  column: Column<Row>
}

const DRAGGED = 'application/x-column'

function HeaderButton<Row>({ table, column }: HeaderProps<Row>) {
  const direction = table.sorting?.id === column.id ? table.sorting.direction : undefined

  /** What the mouse drags, Alt and an arrow move. */
  function moveByKey(event: KeyboardEvent) {
    const step = event.altKey ? { ArrowLeft: -1, ArrowRight: 1 }[event.key] : undefined
    const target = step && table.columns[table.columns.indexOf(column) + step]
    if (!target) return
    event.preventDefault()
    table.move(column.id, target.id)
  }

  return (
    <button
      type="button"
      title="Click to sort · drag to reorder"
      draggable={column.isOptional}
      onClick={() => table.toggleSorting(column)}
      onKeyDown={moveByKey}
      onDragStart={event => event.dataTransfer.setData(DRAGGED, column.id)}
      onDragOver={event => {
        if (column.isOptional && event.dataTransfer.types.includes(DRAGGED)) event.preventDefault()
      }}
      onDrop={event => table.move(event.dataTransfer.getData(DRAGGED), column.id)}
      className={cn(
        'flex h-full min-w-0 flex-1 items-center gap-0.5 outline-none hover:text-foreground focus-visible:ring-2 focus-visible:ring-ring focus-visible:ring-inset',
        direction && 'text-foreground',
      )}
    >
      <span className="truncate">{column.header}</span>
      {direction === 'ascending' && <ChevronUp className="size-3 shrink-0" />}
      {direction === 'descending' && <ChevronDown className="size-3 shrink-0" />}
    </button>
  )
}

const KEY_STEP = 16

interface ResizeHandleProps<Row> extends HeaderProps<Row> {
  row: React.RefObject<HTMLDivElement | null>
}

function ResizeHandle<Row>({ row, table, column }: ResizeHandleProps<Row>) {
  const drag = useRef<{ x: number; widths: Record<string, number> }>(null)

  const place = table.columns.indexOf(column)
  /** Of this column and those before it, so that its edge stays under the pointer. */
  const drawnWidths = () =>
    Object.fromEntries(
      table.columns.slice(0, place + 1).flatMap(({ id, isFixed }, index) => {
        const cell = row.current!.children[index]!
        return isFixed ? [] : [[id, cell.getBoundingClientRect().width]]
      }),
    )

  const resize = (widths: Record<string, number>, by: number) =>
    table.resize({ ...widths, [column.id]: Math.max(leastWidth(column), widths[column.id]! + by) })

  return (
    // biome-ignore lint/a11y/useSemanticElements: a rule cannot be moved
    <span
      role="separator"
      aria-orientation="vertical"
      aria-label={`Width of ${column.header}`}
      aria-valuenow={column.width}
      tabIndex={0}
      onPointerDown={(event: PointerEvent) => {
        event.currentTarget.setPointerCapture(event.pointerId)
        drag.current = { x: event.clientX, widths: drawnWidths() }
      }}
      onPointerMove={event => drag.current && resize(drag.current.widths, event.clientX - drag.current.x)}
      onLostPointerCapture={() => {
        drag.current = null
      }}
      onKeyDown={event => {
        const step = { ArrowLeft: -KEY_STEP, ArrowRight: KEY_STEP }[event.key]
        if (step) resize(drawnWidths(), step)
      }}
      className="absolute inset-y-0 -right-1 z-1 flex w-2 cursor-col-resize touch-none justify-center py-2 outline-none after:w-px after:bg-border hover:after:bg-input focus-visible:after:w-0.5 focus-visible:after:bg-ring"
    />
  )
}
