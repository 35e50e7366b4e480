import { Ellipsis, LoaderCircle, Mail, Pencil, RefreshCw, Trash2, UserRoundPlus } from 'lucide-react'
import type { ReactNode } from 'react'
import { cn } from '@/core/cn'
import { formatMoment } from '@/core/text/eventTime'
import { Badge } from '@/ui/Badge'
import { Button } from '@/ui/controls/Button'
import { IconButton } from '@/ui/controls/IconButton'
import { NATIVE_BUTTON_CLASS } from '@/ui/native'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '@/ui/overlays/DropdownMenu'
import type { EmailAccount } from '../emailRecords'
import { accountCanDelete, accountIsGranted, accountIsShared, permissionLabel } from '../mailAccountRules'

interface EmailAccountRowProps {
  account: EmailAccount
  saving: boolean
  reconnecting: boolean
  /** Whether the user may share mailboxes at all. */
  canShareMailbox: boolean
  onEdit(): void
  onShare(): void
  onReconnect(): void
  onDelete?(): void
}

const providerLabels = { google: 'Google', microsoft: 'Microsoft', imap_custom: 'IMAP' }

const statusLooks: Record<string, string> = {
  active: 'bg-live/12 text-live',
  error: 'bg-destructive/12 text-destructive',
}

/** A mailbox with its state, and what the user may do with it. */
export function EmailAccountRow(props: EmailAccountRowProps) {
  const { account, saving, reconnecting, canShareMailbox, onEdit, onShare, onReconnect, onDelete } = props
  const isOwn = !accountIsGranted(account)
  const isCustom = account.provider === 'imap_custom'
  const canShare = canShareMailbox && isOwn
  const canReconnect = !isCustom && isOwn
  const canDelete = onDelete !== undefined && accountCanDelete(account)

  return (
    <div className="flex flex-wrap items-start gap-x-3 gap-y-2 px-3 py-3">
      <span className="flex size-8 shrink-0 items-center justify-center rounded-full bg-chart-1/12 text-chart-1">
        <Mail className="size-4" />
      </span>
      <div className="min-w-52 flex-1">
        <div className="flex flex-wrap items-center gap-1.5">
          <h2 className="font-medium wrap-anywhere">{account.emailAddress}</h2>
          <Badge variant="secondary">{providerLabels[account.provider] ?? account.provider}</Badge>
          {account.status && (
            <Badge className={statusLooks[account.status] ?? 'bg-foreground/8 text-muted-foreground'}>
              {capitalised(account.status)}
            </Badge>
          )}
          {accountIsShared(account) && <Badge variant="outline">{sharedLabel(account)}</Badge>}
        </div>
        {account.displayName && <p className="text-xs text-muted-foreground">{account.displayName}</p>}
        <AccountDetails account={account} />
        {canReconnect && account.status === 'error' && (
          <Button
            variant="outline"
            className={cn(NATIVE_BUTTON_CLASS, 'mt-2')}
            disabled={reconnecting}
            onClick={onReconnect}
          >
            <RefreshCw className={cn(reconnecting && 'animate-spin')} />
            Reconnect account
          </Button>
        )}
      </div>
      <div className="ml-auto flex shrink-0 items-center gap-1.5">
        {canShare && (
          <Button variant="outline" className={NATIVE_BUTTON_CLASS} disabled={saving} onClick={onShare}>
            Share
          </Button>
        )}
        {(canShare || isOwn || canDelete) && (
          <DropdownMenu>
            <DropdownMenuTrigger asChild>
              <IconButton label="Account actions" disabled={saving}>
                <Ellipsis />
              </IconButton>
            </DropdownMenuTrigger>
            <DropdownMenuContent align="end" className="w-44">
              {canShare && (
                <DropdownMenuItem onSelect={onShare}>
                  <UserRoundPlus />
                  Share
                </DropdownMenuItem>
              )}
              {isCustom && isOwn && (
                <DropdownMenuItem onSelect={onEdit}>
                  <Pencil />
                  Edit settings
                </DropdownMenuItem>
              )}
              {canReconnect && (
                <DropdownMenuItem disabled={reconnecting} onSelect={onReconnect}>
                  {reconnecting ? <LoaderCircle className="animate-spin" /> : <RefreshCw />}
                  Reconnect
                </DropdownMenuItem>
              )}
              {canDelete && (
                <DropdownMenuItem variant="destructive" onSelect={onDelete}>
                  <Trash2 />
                  Delete
                </DropdownMenuItem>
              )}
            </DropdownMenuContent>
          </DropdownMenu>
        )}
      </div>
    </div>
  )
}

const capitalised = (text: string) => text.charAt(0).toUpperCase() + text.slice(1)

function sharedLabel(account: EmailAccount): string {
  if (accountIsGranted(account)) {
    return `Shared · ${account.permission === 'read' ? 'Read' : permissionLabel('send')}`
  }
  return account.sharedWithCount ? `Shared · ${account.sharedWithCount}` : 'Shared'
}

function AccountDetails({ account }: { account: EmailAccount }) {
  const { imapHost, imapPort, imapEncryption, smtpHost, smtpPort, smtpEncryption } = account
  return (
    <dl className="mt-1 space-y-px text-xs text-muted-foreground">
      <Detail name="Last synced">{formatMoment(account.lastSyncedAt)}</Detail>
      <Detail name="Added">{formatMoment(account.createdAt)}</Detail>
      {account.provider === 'imap_custom' && imapHost && (
        <Detail name="IMAP / SMTP">
          {imapHost}:{imapPort} ({imapEncryption}) → {smtpHost}:{smtpPort} ({smtpEncryption})
        </Detail>
      )}
      {account.lastError && (
        <Detail name="Last error" className="text-destructive">
          {account.lastError}
        </Detail>
      )}
    </dl>
  )
}

function Detail({ name, className, children }: { name: string; className?: string; children: ReactNode }) {
  return (
    <div className={cn('wrap-anywhere', className)}>
      <dt className="inline">{name}:</dt> <dd className="inline">{children}</dd>
    </div>
  )
}
