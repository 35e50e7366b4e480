import { ChevronDown, Mail } from 'lucide-react'
import { useState } from 'react'
import { Link, useNavigate } from 'react-router'
import { Button } from '@/ui/controls/Button'
import { Command, CommandGroup, CommandInput, CommandItem, CommandList } from '@/ui/overlays/Command'
import { menuSeparatorClass } from '@/ui/overlays/menuLook'
import { Popover, PopoverContent, PopoverTrigger } from '@/ui/overlays/Popover'
import { EMAIL_TEMPLATES_HREF } from '../emailLinks'
import { useEmailUiStore } from '../emailUiStore'
import type { MailView } from './useMailView'

/** Chooses the mailbox where there is no room for the sidebar. */
export function MailboxPicker({ accounts, account }: Pick<MailView, 'accounts' | 'account'>) {
  const [isOpen, setOpen] = useState(false)
  const [text, setText] = useState('')
  const navigate = useNavigate()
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
  const entry = (name: string, run: () => void, detail?: string | null) => (
    <CommandItem
      key={name}
      value={name}
      onSelect={() => {
        run()
        setOpen(false)
      }}
    >
      <span className="min-w-0">
        <span className="block truncate">{name}</span>
        {detail && <span className="block truncate text-2xs text-muted-foreground">{detail}</span>}
      </span>
    </CommandItem>
  )
  const choose = useEmailUiStore.getState().setSelectedAccountId
  return (
    <Popover open={isOpen} onOpenChange={setOpen}>
      <PopoverTrigger asChild>
        <Button variant="outline" size="sm" className="min-w-0 text-ui">
          <Mail className="text-muted-foreground" />
          <span className="truncate">{account?.emailAddress ?? 'All mailboxes'}</span>
          <ChevronDown className="size-3.5 text-muted-foreground" />
        </Button>
      </PopoverTrigger>
      <PopoverContent align="start" className="w-72 p-0">
        <Command shouldFilter={false} label="Mailboxes">
          <CommandInput placeholder="Search mailboxes…" value={text} onValueChange={setText} />
          <CommandList>
            <CommandGroup>
              {entry('All mailboxes', () => choose(null))}
              {found.map(({ id, emailAddress, displayName }) =>
                entry(emailAddress, () => choose(id), displayName),
              )}
              <div className={menuSeparatorClass} />
              {entry('Manage mailboxes', () => navigate('/settings/email-accounts'))}
              {entry('Email templates', () => navigate(EMAIL_TEMPLATES_HREF))}
            </CommandGroup>
          </CommandList>
        </Command>
      </PopoverContent>
    </Popover>
  )
}
