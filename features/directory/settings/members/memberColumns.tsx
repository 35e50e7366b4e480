import { cn } from '@/core/cn'
import type { User } from '@/core/services/records'
import { userDisplayName } from '@/core/text/text'
import { usePhoneStore } from '@/features/lines/ownLinesStore'
import type { Point } from '@/ui/overlays/PointerMenu'
import { RowMenuButton } from '@/ui/table/RowMenuButton'
import type { Column } from '@/ui/table/useTableColumns'
import { CompanyUserAvatar } from '../../UserAvatar'
import { ExtensionCell } from './ExtensionCell'
import { companyChipText, memberCompanies, roleLabel } from './memberRules'

interface ColumnOptions {
  isAdmin: boolean
  isWide: boolean
  onOpenMenu(member: User, point: Point): void
}

export function memberColumns({ isAdmin, isWide, onOpenMenu }: ColumnOptions): Column<User>[] {
  const place: Column<User> = {
    id: 'select',
    header: '#',
    width: 48,
    isFixed: true,
    isKept: true,
    cell: (_, position) => (
      <span className="w-full text-right text-2xs text-muted-foreground tabular-nums">{position}</span>
    ),
  }
  return [
    // A narrow page has room for the names alone.
    ...(isWide ? [place] : []),
    {
      id: 'member',
      header: 'Member',
      width: 280,
      minWidth: 200,
      isKept: true,
      sortKey: member => userDisplayName(member).toLowerCase(),
      cell: member => <MemberCell member={member} />,
    },
    {
      id: 'extension',
      header: 'Extension',
      width: 110,
      minWidth: 90,
      isOptional: true,
      sortKey: ({ sipExtension }) => sipExtension ?? '',
      cell: (member, _, tabIndex) =>
        isAdmin ? <ExtensionCell member={member} tabIndex={tabIndex} /> : member.sipExtension || '—',
    },
    {
      id: 'role',
      header: 'Role',
      width: 130,
      minWidth: 100,
      isOptional: true,
      sortKey: ({ roles }) => roleLabel(roles),
      cell: ({ roles }) => {
        const label = roleLabel(roles)
        return <span className={cn('truncate', label === 'User' && 'text-muted-foreground')}>{label}</span>
      },
    },
    {
      id: 'companies',
      header: 'Companies',
      width: 200,
      minWidth: 130,
      isOptional: true,
      isNumeric: true,
      sortKey: member => memberCompanies(member, usePhoneStore.getState().companies).length,
      cell: member => <CompaniesCell member={member} />,
    },
    {
      id: 'status',
      header: 'Status',
      width: 120,
      minWidth: 90,
      isOptional: true,
      isNumeric: true,
      sortKey: ({ isVerified }) => (isVerified === false ? 0 : 1),
      cell: ({ isVerified }) => <StatusCell isPending={isVerified === false} />,
    },
    {
      id: 'actions',
      header: '',
      width: 56,
      isFixed: true,
      cell: (member, _, tabIndex) =>
        isAdmin && (
          <RowMenuButton
            name={userDisplayName(member)}
            tabIndex={tabIndex}
            onOpen={point => onOpenMenu(member, point)}
            className="group-aria-selected:opacity-100"
          />
        ),
    },
  ]
}

function MemberCell({ member }: { member: User }) {
  const name = userDisplayName(member)
  return (
    <span className="flex min-w-0 items-center gap-2.5">
      <CompanyUserAvatar
        uuid={member.uuid}
        user={member}
        size="lg"
        withPresence
        withTooltip
        tooltipSide="right"
      />
      <span className="min-w-0">
        <span className="block truncate font-medium">{name}</span>
        {name !== member.email && (
          <span className="block truncate text-xs text-muted-foreground">{member.email}</span>
        )}
      </span>
    </span>
  )
}

function CompaniesCell({ member }: { member: User }) {
  const own = usePhoneStore(s => s.companies)
  const companies = memberCompanies(member, own)
  if (companies.length === 0) return '—'
  const hidden = companies.length - 2
  return (
    <span className="flex min-w-0 items-center gap-1" title={companies.map(({ name }) => name).join(', ')}>
      {companies.slice(0, 2).map(({ name }, index) => (
        <span key={index} className="truncate rounded-full bg-foreground/6 px-2 text-2xs/5">
          {companyChipText(name)}
        </span>
      ))}
      {hidden > 0 && <span className="text-xs text-muted-foreground">+{hidden}</span>}
    </span>
  )
}

function StatusCell({ isPending }: { isPending: boolean }) {
  return (
    <span className={cn('flex items-center gap-1.5', isPending && 'text-muted-foreground')}>
      <span
        aria-hidden
        className={cn('size-2 rounded-full', isPending ? 'bg-muted-foreground/40' : 'bg-online')}
      />
      {isPending ? 'Pending' : 'Active'}
    </span>
  )
}
