import { formatMoment } from '@/core/text/eventTime'
import { NativeGroup } from '@/ui/native'
import type { MailboxGrantAuditEntry } from '../emailRecords'
import { permissionLabel } from '../mailAccountRules'
import { UserName } from './UserName'

/** What happened to the sharing of a mailbox. */
export function SharingActivity({ entries }: { entries: readonly MailboxGrantAuditEntry[] }) {
  return (
    <section className="min-h-0 space-y-1.5">
      <h3 className="px-1 text-xs font-semibold">Activity</h3>
      <NativeGroup className="max-h-40 overflow-y-auto text-xs">
        {entries.map(entry => (
          <p key={entry.id} className="px-3 py-1.5">
            <UserName uuid={entry.actorUserUuid} /> {actionTexts[entry.action] ?? actionTexts.revoked}{' '}
            <UserName uuid={entry.granteeUserUuid} />
            {permissionNote(entry)}
            <span className="block text-2xs text-muted-foreground">{formatMoment(entry.createdAt)}</span>
          </p>
        ))}
      </NativeGroup>
    </section>
  )
}

const actionTexts = {
  granted: 'granted access to',
  updated: 'changed access for',
  revoked: 'revoked access from',
}

/** What the change did to the access, as far as the record tells. */
function permissionNote({ action, payload }: MailboxGrantAuditEntry): string {
  const { fromPermission, toPermission } = payload ?? {}
  if (action === 'granted') return toPermission ? ` (${permissionLabel(toPermission)})` : ''
  if (action === 'updated') {
    if (!fromPermission || !toPermission) return ''
    return ` (${permissionLabel(fromPermission)} → ${permissionLabel(toPermission)})`
  }
  return fromPermission ? ` (was ${permissionLabel(fromPermission)})` : ''
}
