import { type ReactNode, useState } from 'react'
import { counted } from '@/core/text/counted'
import type { EmailAccount, MailboxPermission } from '@/features/email/emailRecords'
import { ShareEmailAccountDialog } from '@/features/email/sharing/ShareEmailAccountDialog'
import { Button } from '@/ui/controls/Button'
import { CheckRow } from '@/ui/controls/CheckRow'
import { NATIVE_BUTTON_CLASS, NativeEmpty, NativeSection, NativeSegmented } from '@/ui/native'
import type { MailboxAccess, Permissions } from './useMailboxAccess'

interface EmailAccessProps {
  access: MailboxAccess
  /** The administrator edits themself: these are the mailboxes to share with others. */
  isOwn: boolean
  permissions: Permissions
  onChange(accountId: string, permission: MailboxPermission | null): void
}

/** Which of the administrator's mailboxes a member may use. */
export function EmailAccess({ access, isOwn, permissions, onChange }: EmailAccessProps) {
  return (
    <NativeSection
      title="Email access"
      description={isOwn ? 'Your mailboxes — use them and share them.' : 'Mailboxes you connected.'}
    >
      <MailboxRows access={access}>
        {account =>
          isOwn ? (
            <OwnMailbox key={account.id} account={account} access={access} />
          ) : (
            <SharedMailbox
              key={account.id}
              account={account}
              permission={permissions[account.id]}
              onChange={permission => onChange(account.id, permission)}
            />
          )
        }
      </MailboxRows>
    </NativeSection>
  )
}

interface MailboxRowsProps {
  access: MailboxAccess
  children(account: EmailAccount): ReactNode
}

function MailboxRows({ access: { read }, children }: MailboxRowsProps) {
  if (!read) return <NativeEmpty>Loading mailboxes…</NativeEmpty>
  if (read.error) return <NativeEmpty>{read.error} Try again from Email Accounts → Share.</NativeEmpty>
  if (read.accounts.length === 0) {
    return (
      <NativeEmpty>
        Connect a mailbox in Email Accounts. You can use it yourself and share it with members.
      </NativeEmpty>
    )
  }
  return read.accounts.map(children)
}

interface SharedMailboxProps {
  account: EmailAccount
  permission?: MailboxPermission
  onChange(permission: MailboxPermission | null): void
}

function SharedMailbox({ account, permission, onChange }: SharedMailboxProps) {
  return (
    <div className="flex items-center gap-2 p-1">
      <CheckRow isChecked={permission !== undefined} onToggle={() => onChange(permission ? null : 'read')}>
        <span className="truncate">{account.emailAddress}</span>
      </CheckRow>
      {permission && (
        <NativeSegmented<MailboxPermission>
          aria-label={`Access to ${account.emailAddress}`}
          value={permission}
          options={[
            { value: 'read', label: 'Read' },
            { value: 'send', label: 'Read & send' },
          ]}
          onChange={onChange}
          className="mr-1 shrink-0"
        />
      )}
    </div>
  )
}

function OwnMailbox({ account, access }: { account: EmailAccount; access: MailboxAccess }) {
  const [isSharing, setSharing] = useState(false)
  const count = access.read?.grants.filter(({ accountId }) => accountId === account.id).length ?? 0
  return (
    <div className="flex min-h-10 items-center gap-3 px-3 py-1.5">
      <div className="min-w-0 flex-1">
        <div className="truncate">{account.emailAddress}</div>
        <div className="text-2xs text-muted-foreground">
          {count > 0 ? `Shared with ${counted(count, 'member')}` : 'Not shared yet'}
        </div>
      </div>
      <Button variant="outline" className={NATIVE_BUTTON_CLASS} onClick={() => setSharing(true)}>
        Share…
      </Button>
      <ShareEmailAccountDialog
        open={isSharing}
        onOpenChange={setSharing}
        account={account}
        onSaved={access.reload}
      />
    </div>
  )
}
