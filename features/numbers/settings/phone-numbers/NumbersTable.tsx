import { useState } from 'react'
import { cn } from '@/core/cn'
import { useAuthStore } from '@/core/session/session'
import { Button } from '@/ui/controls/Button'
import { Checkbox } from '@/ui/controls/Checkbox'
import { LoadFailure } from '@/ui/LoadFailure'
import { Loading } from '@/ui/Loading'
import { moveFocus } from '@/ui/lists/moveFocus'
import { NATIVE_BUTTON_CLASS, NativeEmpty } from '@/ui/native'
import { TableHeader } from '@/ui/table/TableHeader'
import { TableRow } from '@/ui/table/TableRow'
import type { TableColumns } from '@/ui/table/useTableColumns'
import type { RowActions } from './numberColumns'
import { displayNumber, type PhoneNumberRow } from './numberRows'
import type { NumbersList } from './useNumbersList'

interface NumbersTableProps {
  list: NumbersList
  table: TableColumns<PhoneNumberRow>
  onOpen(row: PhoneNumberRow): void
  onBatchEdit(): void
  /** Missing for members. */
  actions?: RowActions
}

/** The signed-in user's own numbers, and below them all others. */
export function NumbersTable(props: NumbersTableProps) {
  const { list, table } = props
  const userUuid = useAuthStore(s => s.user?.uuid)
  const [focusedId, setFocusedId] = useState<number>()
  const { rows, isReading, error } = list

  if (rows.length === 0 && isReading) return <Loading className="flex-1">Loading numbers…</Loading>
  if (rows.length === 0 && error) return <LoadFailure reason={error} onRetry={() => void list.load()} />
  const isOwn = ({ assignedUserUuids }: PhoneNumberRow) =>
    userUuid !== undefined && assignedUserUuids.includes(userUuid)
  // Tab comes to one row; from there the arrow keys lead to the others.
  const own = rows.filter(isOwn)
  const others = rows.filter(row => !isOwn(row))
  const first = table.sorted(own)[0] ?? table.sorted(others)[0]
  const tabStop = rows.some(({ id }) => id === focusedId) ? focusedId : first?.row.id
  const section = (title: string, rows: readonly PhoneNumberRow[]) => (
    <NumbersSection {...props} title={title} rows={rows} tabStop={tabStop} onFocusRow={setFocusedId} />
  )
  return (
    <>
      {error && (
        <div role="alert" className="flex items-center justify-center gap-3 border-b border-border px-6 py-2">
          <span className="wrap-anywhere">{error}</span>
          <Button variant="outline" size="sm" onClick={() => void list.load()}>
            Try again
          </Button>
        </div>
      )}
      {/* biome-ignore lint/a11y/useSemanticElements: a table's rows cannot share out their width by a grid */}
      <div
        role="grid"
        aria-label="Phone numbers"
        aria-busy={isReading}
        onKeyDown={event => moveFocus(event, '[data-number]')}
        className={cn(
          'flex min-h-0 min-w-0 flex-1 scroll-pt-8 flex-col overflow-auto bg-card',
          isReading && 'pointer-events-none opacity-60',
        )}
      >
        <TableHeader table={table} />
        {section('Your numbers', own)}
        {section('Other numbers', others)}
      </div>
    </>
  )
}

interface NumbersSectionProps extends NumbersTableProps {
  title: string
  rows: readonly PhoneNumberRow[]
  tabStop: number | undefined
  onFocusRow(id: number): void
}

const isOnButton = (target: EventTarget) => target instanceof Element && target.closest('button') !== null

function NumbersSection(props: NumbersSectionProps) {
  const { title, rows, table, actions, tabStop, onFocusRow, onOpen, onBatchEdit } = props
  const ids = rows.map(({ id }) => id)
  const selectedCount = ids.filter(id => actions?.selected.has(id)).length
  const areAllSelected = selectedCount === ids.length
  return (
    // biome-ignore lint/a11y/useSemanticElements: as the grid around it
    <div role="rowgroup" aria-label={title} style={{ minWidth: table.rowStyle.minWidth }}>
      {/* biome-ignore lint/a11y/useSemanticElements: as the grid around it */}
      {/* biome-ignore lint/a11y/useFocusableInteractive: its buttons take the focus */}
      <div role="row" className="flex h-10 items-center border-b border-border bg-background">
        {/* biome-ignore lint/a11y/useSemanticElements: as the grid around it */}
        {/* biome-ignore lint/a11y/useFocusableInteractive: its buttons take the focus */}
        <div role="gridcell" className="sticky left-0 flex items-center pr-3">
          <span className="flex w-12 justify-end pr-3">
            {actions && ids.length > 0 && (
              <Checkbox
                aria-label={areAllSelected ? 'Deselect all' : 'Select all'}
                checked={areAllSelected || (selectedCount > 0 && 'indeterminate')}
                onCheckedChange={() => actions.onSelect(ids, !areAllSelected)}
              />
            )}
          </span>
          <h2 className="pl-3 font-semibold">{title}</h2>
          <span className="ml-2 text-xs text-muted-foreground tabular-nums">{ids.length}</span>
          {actions && actions.selected.size > 0 && (
            <Button
              variant="outline"
              className={`${NATIVE_BUTTON_CLASS} ml-3 h-6 px-2.5 text-xs`}
              onClick={onBatchEdit}
            >
              Batch edit ({actions.selected.size})
            </Button>
          )}
        </div>
      </div>
      {rows.length === 0 && <NativeEmpty>You don't currently have any phone numbers to display</NativeEmpty>}
      {table.sorted(rows).map(({ row, position }, index) => (
        <TableRow
          key={row.id}
          table={table}
          row={row}
          position={position}
          index={index}
          isSelected={actions?.selected.has(row.id)}
          data-number={row.id}
          aria-label={`${displayNumber(row)} — double-click for details`}
          isTabStop={row.id === tabStop}
          tabIndex={row.id === tabStop ? 0 : -1}
          onFocus={() => onFocusRow(row.id)}
          onDoubleClick={({ target }) => !isOnButton(target) && onOpen(row)}
          onKeyDown={event => {
            if (event.key !== 'Enter' || event.target !== event.currentTarget) return
            event.preventDefault()
            onOpen(row)
          }}
          onContextMenu={event => {
            if (!actions) return
            event.preventDefault()
            actions.onOpenMenu(row, { x: event.clientX, y: event.clientY })
          }}
          className="h-13 outline-none focus-visible:ring-2 focus-visible:ring-ring focus-visible:ring-inset"
        />
      ))}
    </div>
  )
}
