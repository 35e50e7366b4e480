import { ChevronDown, Mail } from 'lucide-react'
import { useState } from 'react'
import { Link } from 'react-router'
import { Button } from '@/ui/controls/Button'
import { SearchField } from '@/ui/controls/SearchField'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@/ui/overlays/DropdownMenu'
import { EMAIL_TEMPLATES_HREF } from '../emailLinks'
import { useEmailUiStore } from '../emailUiStore'
import type { MailView } from './useMailView'

/** Chooses the mailbox where there is no room for the sidebar. */
export function MailboxPicker({ accounts, account }: Pick<MailView, 'accounts' | 'account'>) {
  const [text, setText] = useState('')
  const choose = useEmailUiStore.getState().setSelectedAccountId
  if (accounts.length === 0) {
    return (
      <Button asChild variant="outline" size="sm" className="text-ui">
        <Link to="/settings/email-accounts">Connect mailbox</Link>
      </Button>
    )
  }
  const words = text.trim() ? text.toLowerCase() : ''
  const found = accounts.filter(({ emailAddress, displayName }) =>
    [emailAddress, displayName].some(name => name?.toLowerCase().includes(words)),
  )
  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <Button variant="outline" size="sm" className="min-w-0 text-ui">
          <Mail className="text-muted-foreground" />
          <span className="truncate">{account?.emailAddress ?? 'All mailboxes'}</span>
          <ChevronDown className="size-3.5 text-muted-foreground" />
        </Button>
      </DropdownMenuTrigger>
      <DropdownMenuContent align="start" className="w-72">
        <SearchField
          aria-label="Search mailboxes"
          placeholder="Search mailboxes…"
          value={text}
          onChange={setText}
          // The menu takes letters for the names of its entries.
          onKeyDown={event => !/^(Escape|Arrow|Tab)/.test(event.key) && event.stopPropagation()}
          className="p-1"
        />
        <DropdownMenuSeparator />
        <DropdownMenuItem onSelect={() => choose(null)}>All mailboxes</DropdownMenuItem>
        {found.map(({ id, emailAddress, displayName }) => (
          <DropdownMenuItem key={id} onSelect={() => choose(id)}>
            <span className="min-w-0">
              <span className="block truncate">{emailAddress}</span>
              {displayName && (
                <span className="block truncate text-2xs text-muted-foreground">{displayName}</span>
              )}
            </span>
          </DropdownMenuItem>
        ))}
        <DropdownMenuSeparator />
        <DropdownMenuItem asChild>
          <Link to="/settings/email-accounts">Manage mailboxes</Link>
        </DropdownMenuItem>
        <DropdownMenuItem asChild>
          <Link to={EMAIL_TEMPLATES_HREF}>Email templates</Link>
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
