import { UsersRound } from 'lucide-react'
import { type KeyboardEvent, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { cn } from '@/core/cn'
import type { User } from '@/core/services/records'
import { Button } from '@/ui/controls/Button'
import { EmptyState } from '@/ui/EmptyState'
import { LoadFailure } from '@/ui/LoadFailure'
import { Loading } from '@/ui/Loading'
import { useGrowingList } from '@/ui/lists/useGrowingList'
import type { Point } from '@/ui/overlays/PointerMenu'
import { TableHeader } from '@/ui/table/TableHeader'
import { TableRow } from '@/ui/table/TableRow'
import type { TableColumns } from '@/ui/table/useTableColumns'
import { keyOf } from '../../directory'
import { useMembersStore } from '../../membersStore'
import type { ListedMembers } from './useListedMembers'

interface MembersGridProps {
  table: TableColumns<User>
  listed: ListedMembers
  search: string
  onClearSearch(): void
  // For administrators alone:
  onEdit?(member: User): void
  onRemove?(member: User): void
  onOpenMenu?(member: User, point: Point): void
}

const rowId = (key: string) => `member-row-${key}`

/** One stop of the Tab key: the arrow keys choose a row, other keys do something to it. */
export function MembersGrid({ table, listed, search, ...props }: MembersGridProps) {
  const { onClearSearch, onEdit, onRemove, onOpenMenu } = props
  const grid = useRef<HTMLDivElement>(null)
  const isLoadingMore = useMembersStore(s => s.loadingMore)
  const isGathering = useMembersStore(s => s.allLoading) && listed.isSearching
  const [selectedKey, setSelectedKey] = useState<string | null>(null)
  const rows = table.sorted(isGathering ? [] : listed.members)
  const selected = rows.findIndex(({ row }) => keyOf(row) === selectedKey)
  const { shown, onScroll } = useGrowingList(rows, selected + 1)

  function select(index: number) {
    const key = keyOf(rows[index]!.row)
    // Drawn first, since it may lie beyond what was drawn so far.
    flushSync(() => setSelectedKey(key))
    document.getElementById(rowId(key))?.scrollIntoView({ block: 'nearest' })
  }

  function takeKey(event: KeyboardEvent<HTMLElement>) {
    const { target, currentTarget, key } = event
    if (!(target instanceof Element) || target.closest('input, textarea, [role=combobox]')) return
    if (rows.length === 0) return
    const member = rows[selected]?.row
    const last = rows.length - 1
    const moves: Partial<Record<string, number>> = {
      ArrowDown: Math.min(selected + 1, last),
      ArrowUp: selected < 0 ? last : Math.max(selected - 1, 0),
      Home: 0,
      End: last,
    }
    const move = moves[key]
    // On a button Enter presses that button.
    const isOnGrid = target === currentTarget
    if (move !== undefined) select(move)
    else if (key === 'Enter' && isOnGrid && member && onEdit) onEdit(member)
    else if ((key === 'Delete' || key === 'Backspace') && member && onRemove) onRemove(member)
    else if (key === 'Escape' && member) setSelectedKey(null)
    else return
    event.preventDefault()
  }

  return (
    <>
      {/* biome-ignore lint/a11y/useSemanticElements: a table's rows cannot share out their width by a grid */}
      <div
        ref={grid}
        role="grid"
        aria-label="Members"
        aria-activedescendant={selected < 0 ? undefined : rowId(selectedKey!)}
        aria-busy={isLoadingMore}
        tabIndex={0}
        onKeyDown={takeKey}
        onScroll={onScroll}
        onPointerDown={({ target }) => {
          const key =
            target instanceof Element && target.closest<HTMLElement>('[data-member]')?.dataset.member
          setSelectedKey(key || null)
        }}
        onContextMenu={event => {
          // By its key, the menu is asked for where the focus is.
          const row =
            event.target === event.currentTarget && document.getElementById(rowId(selectedKey ?? ''))
          if (!row || !onOpenMenu) return
          event.preventDefault()
          const { left, bottom } = row.getBoundingClientRect()
          onOpenMenu(rows[selected]!.row, { x: left + 60, y: bottom })
        }}
        className={cn(
          'relative flex min-h-0 min-w-0 scroll-pt-8 flex-col overflow-auto bg-card outline-none focus-visible:ring-2 focus-visible:ring-ring focus-visible:ring-inset',
          rows.length > 0 ? 'flex-1' : 'shrink-0',
          isLoadingMore && '*:data-member:opacity-50 *:data-member:pointer-events-none',
        )}
      >
        <TableHeader table={table} />
        {shown.map(({ row: member, position }, index) => {
          const key = keyOf(member)
          return (
            <TableRow
              key={key}
              id={rowId(key)}
              data-member={key}
              table={table}
              row={member}
              position={position}
              index={index}
              isSelected={key === selectedKey}
              isTabStop={key === selectedKey}
              onDoubleClick={() => onEdit?.(member)}
              onContextMenu={event => {
                if (!onOpenMenu) return
                event.preventDefault()
                event.stopPropagation()
                setSelectedKey(key)
                onOpenMenu(member, { x: event.clientX, y: event.clientY })
              }}
              className="h-13 shrink-0"
            />
          )
        })}
      </div>
      {rows.length === 0 && (
        <Nobody
          isSearching={listed.isSearching}
          search={search.trim()}
          onClearSearch={() => {
            onClearSearch()
            // The button goes, and the focus with it.
            grid.current!.focus()
          }}
        />
      )}
    </>
  )
}

interface NobodyProps {
  isSearching: boolean
  search: string
  onClearSearch(): void
}

/** Why the grid is empty. */
function Nobody({ isSearching, search, onClearSearch }: NobodyProps) {
  const { loading, allLoading, fetched, error, fetchMembers } = useMembersStore()
  if (isSearching && allLoading) return <Loading className="flex-1">Searching all members...</Loading>
  if (loading) return <Loading className="flex-1">Loading members...</Loading>
  if (!fetched && error) {
    return <LoadFailure reason={error} onRetry={() => void fetchMembers(1)} />
  }
  if (isSearching) {
    return (
      <EmptyState icon={<UsersRound />} title={`No members match "${search}".`}>
        <Button variant="outline" size="sm" onClick={onClearSearch}>
          Clear search
        </Button>
      </EmptyState>
    )
  }
  if (!fetched) return null
  return <EmptyState icon={<UsersRound />} title="No members found. Invite someone to get started." />
}
