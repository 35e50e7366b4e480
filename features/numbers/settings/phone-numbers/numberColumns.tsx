import { Plus } from 'lucide-react'
import { cn } from '@/core/cn'
import { CompanyUserAvatar } from '@/features/directory/UserAvatar'
import { Checkbox } from '@/ui/controls/Checkbox'
import type { Point } from '@/ui/overlays/PointerMenu'
import { Tooltip, TooltipContent, TooltipTrigger } from '@/ui/overlays/Tooltip'
import { RowMenuButton } from '@/ui/table/RowMenuButton'
import type { Column } from '@/ui/table/useTableColumns'
import { FeatureMarks, StatusMark } from './marks'
import { type AssignedUser, displayNumber, type PhoneNumberRow } from './numberRows'

/** What administrators can do to a row. */
export interface RowActions {
  selected: ReadonlySet<number>
  onSelect(ids: readonly number[], isSelected: boolean): void
  onEditLabel(row: PhoneNumberRow): void
  onOpenMenu(row: PhoneNumberRow, point: Point): void
}

interface ColumnOptions {
  /** Missing for members. */
  actions?: RowActions
  isWide: boolean
}

export function numberColumns({ actions, isWide }: ColumnOptions): Column<PhoneNumberRow>[] {
  return [
    {
      id: 'select',
      header: '#',
      width: 48,
      isFixed: true,
      isKept: true,
      cell: (row, position, tabIndex) => (
        <PositionCell row={row} position={position} tabIndex={tabIndex} actions={actions} />
      ),
    },
    {
      id: 'number',
      header: 'Number',
      width: 240,
      minWidth: 180,
      // In a narrow page it would leave no room for what scrolls beside it.
      isKept: isWide,
      sortKey: ({ friendlyNumber, number }) => (friendlyNumber || number).toLowerCase(),
      cell: (row, _, tabIndex) => (
        <NumberCell row={row} tabIndex={tabIndex} onEditLabel={actions?.onEditLabel} />
      ),
    },
    {
      id: 'company',
      header: 'Company',
      width: 180,
      minWidth: 120,
      isOptional: true,
      sortKey: ({ company }) => company,
      cell: ({ company }) => <span className="truncate">{company || '—'}</span>,
    },
    {
      id: 'features',
      header: 'Features',
      width: 170,
      minWidth: 120,
      isOptional: true,
      isNumeric: true,
      sortKey: ({ hasVoice, hasSms }) => Number(hasVoice) + Number(hasSms),
      cell: row => (
        <span className="flex gap-1">{row.hasVoice || row.hasSms ? <FeatureMarks row={row} /> : '—'}</span>
      ),
    },
    {
      id: 'status',
      header: 'Status',
      width: 130,
      minWidth: 100,
      isOptional: true,
      sortKey: ({ status }) => status,
      cell: row => <StatusMark row={row} />,
    },
    {
      id: 'assigned',
      header: 'Assigned to',
      width: 240,
      minWidth: 150,
      isOptional: true,
      isNumeric: true,
      sortKey: ({ assignedUserUuids }) => assignedUserUuids.length,
      cell: row => <UsersCell users={row.assignedUserDetails} />,
    },
    {
      id: 'actions',
      header: '',
      width: 56,
      isFixed: true,
      cell: (row, _, tabIndex) =>
        actions && (
          <RowMenuButton
            name={displayNumber(row)}
            tabIndex={tabIndex}
            onOpen={point => actions.onOpenMenu(row, point)}
          />
        ),
    },
  ]
}

interface PositionCellProps {
  row: PhoneNumberRow
  position: number
  tabIndex: number
  actions?: RowActions
}

/** Its place, which gives way to a box to tick. */
function PositionCell({ row: { id }, position, tabIndex, actions }: PositionCellProps) {
  const isSelected = actions?.selected.has(id) ?? false
  return (
    <span className="relative flex w-full items-center justify-end text-2xs text-muted-foreground tabular-nums">
      <span
        className={cn(
          actions && 'group-hover:opacity-0 group-has-[[role=checkbox]:focus-visible]:opacity-0',
          isSelected && 'opacity-0',
        )}
      >
        {position}
      </span>
      {actions && (
        <Checkbox
          aria-label={isSelected ? 'Deselect number' : 'Select number'}
          tabIndex={tabIndex}
          checked={isSelected}
          onCheckedChange={() => actions.onSelect([id], !isSelected)}
          className="absolute right-0 bg-background opacity-0 group-hover:opacity-100 focus-visible:opacity-100 data-[state=checked]:opacity-100"
        />
      )}
    </span>
  )
}

interface NumberCellProps {
  row: PhoneNumberRow
  tabIndex: number
  onEditLabel?(row: PhoneNumberRow): void
}

function NumberCell({ row, tabIndex, onEditLabel }: NumberCellProps) {
  const { label } = row
  return (
    <span className="relative min-w-0">
      <span className="block truncate font-medium tabular-nums">{displayNumber(row)}</span>
      {label && (
        <span
          title={label}
          className={cn(
            'relative mt-0.5 block w-fit max-w-full truncate rounded-full bg-foreground/6 px-2 text-2xs/5',
            onEditLabel &&
              'hover:bg-foreground/12 has-focus-visible:ring-[3px] has-focus-visible:ring-ring/50',
          )}
        >
          {label}
          {onEditLabel && (
            // Beside the text, not around it, so that both are read out.
            <button
              type="button"
              aria-label="Edit label"
              tabIndex={tabIndex}
              onClick={() => onEditLabel(row)}
              className="absolute inset-0 outline-none"
            />
          )}
        </span>
      )}
      {!label && onEditLabel && (
        <button
          type="button"
          aria-label="Add label"
          tabIndex={tabIndex}
          onClick={() => onEditLabel(row)}
          // Below the number, which stays in the row's middle.
          className="absolute top-full flex items-center gap-1 rounded-full bg-foreground/6 px-2 text-2xs/4 text-muted-foreground opacity-0 outline-none group-hover:opacity-100 hover:bg-foreground/12 focus-visible:opacity-100 focus-visible:ring-[3px] focus-visible:ring-ring/50"
        >
          <Plus className="size-3" />
          Label
        </button>
      )}
    </span>
  )
}

const SHOWN_USERS = 3

function UsersCell({ users }: { users: readonly AssignedUser[] }) {
  if (users.length === 0) return <span className="text-muted-foreground">Unassigned</span>
  const shown = users.slice(0, SHOWN_USERS)
  const hidden = users.length - shown.length
  const names = shown.map(({ firstName, lastName }) => firstName || lastName || '?')
  return (
    <Tooltip>
      <TooltipTrigger asChild>
        <span className="flex min-w-0 items-center gap-2">
          <span className="flex shrink-0 items-center -space-x-1.5">
            {shown.map(({ uuid }) => (
              <CompanyUserAvatar key={uuid} uuid={uuid} size="sm" className="ring-2 ring-card" />
            ))}
            {hidden > 0 && (
              <span className="z-1 flex h-6 min-w-6 items-center justify-center rounded-full bg-secondary px-1 text-2xs ring-2 ring-card">
                +{hidden}
              </span>
            )}
          </span>
          <span className="truncate">
            {names.join(', ')}
            {hidden > 0 && `, +${hidden}`}
          </span>
        </span>
      </TooltipTrigger>
      <TooltipContent side="top" className="max-h-80 overflow-hidden">
        {users.map(({ uuid, firstName, lastName }) => (
          <span key={uuid} className="block">
            {`${firstName} ${lastName}`.trim() || '?'}
          </span>
        ))}
      </TooltipContent>
    </Tooltip>
  )
}
