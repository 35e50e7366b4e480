import type { User } from '@/core/services/records'
import { useAuthStore } from '@/core/session/session'
import { formatMoment } from '@/core/text/eventTime'
import { userDisplayName } from '@/core/text/text'
import { matchesUser } from '@/features/directory/matchesUser'
import { useUsersStore } from '@/features/directory/usersStore'
import { Checkbox } from '@/ui/controls/Checkbox'
import { Loading } from '@/ui/Loading'
import { NativeEmpty, NativeGroup, NativeSegmented } from '@/ui/native'
import type { EmailMailboxGrant, MailboxPermission } from '../emailRecords'
import { permissionLabel } from '../mailAccountRules'
import { UserName } from './UserName'

/** What each chosen colleague may do, by uuid. */
export type Access = ReadonlyMap<string, MailboxPermission>
/** As the service last told them, by the colleague's uuid. */
export type Grants = ReadonlyMap<string, EmailMailboxGrant>

const permissionOptions = (['read', 'send'] as const).map(value => ({ value, label: permissionLabel(value) }))

interface MemberListProps {
  isLoading: boolean
  search: string
  access: Access
  grants: Grants | undefined
  onChange(access: Access): void
}

/** The colleagues with their access. The search hides rows and changes nothing else. */
export function MemberList({ isLoading, search, access, grants, onChange }: MemberListProps) {
  const ownUuid = useAuthStore(s => s.user?.uuid)
  const users = useUsersStore(s => s.allUsers)
  const areUsersLoading = useUsersStore(s => s.allUsersLoading)
  const members = users.filter(user => user.uuid && user.uuid !== ownUuid && matchesUser(user, search))

  const change = (uuid: string, permission: MailboxPermission | null) => {
    const changed = new Map(access)
    if (permission) changed.set(uuid, permission)
    else changed.delete(uuid)
    onChange(changed)
  }

  return (
    <NativeGroup className="max-h-80 min-h-24 shrink overflow-y-auto">
      {isLoading || areUsersLoading ? (
        <Loading className="py-8 text-xs">Loading members…</Loading>
      ) : members.length === 0 ? (
        <NativeEmpty>No members found.</NativeEmpty>
      ) : (
        members.map(member => (
          <MemberRow
            key={member.uuid}
            member={member}
            permission={access.get(member.uuid)}
            grant={grants?.get(member.uuid)}
            onChange={permission => change(member.uuid, permission)}
          />
        ))
      )}
    </NativeGroup>
  )
}

interface MemberRowProps {
  member: User
  permission: MailboxPermission | undefined
  grant: EmailMailboxGrant | undefined
  onChange(permission: MailboxPermission | null): void
}

function MemberRow({ member, permission, grant, onChange }: MemberRowProps) {
  const name = userDisplayName(member)
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-1.5 px-3 py-2">
      {/* biome-ignore lint/a11y/noLabelWithoutControl: the check box inside is a button */}
      <label className="flex min-w-40 flex-1 items-center gap-3">
        <Checkbox
          aria-label={name}
          checked={permission !== undefined}
          onCheckedChange={isChosen => onChange(isChosen ? 'read' : null)}
        />
        <span className="min-w-0 flex-1">
          <span className="block truncate font-medium">{name}</span>
          <span className="block truncate text-xs text-muted-foreground">{member.email}</span>
          {permission && grant && (
            <span className="block text-2xs text-muted-foreground">
              Granted by <UserName uuid={grant.grantorUserUuid} /> ·{' '}
              {formatMoment(grant.updatedAt ?? grant.createdAt)}
            </span>
          )}
        </span>
      </label>
      {permission && (
        <NativeSegmented
          aria-label={`Access of ${name}`}
          value={permission}
          onChange={onChange}
          options={permissionOptions}
        />
      )}
    </div>
  )
}
