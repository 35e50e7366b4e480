import {
  Hash,
  type LucideIcon,
  MessageSquare,
  MessagesSquare,
  Phone,
  Search,
  SquareKanban,
  StickyNote,
  UserRound,
  UsersRound,
} from 'lucide-react'

/** What the search box looks through. */
export type ScopeId = 'all' | 'inbox' | 'calls' | 'sms' | 'contacts' | 'tasks' | 'notes' | 'users' | 'chat'

interface Scope {
  label: string
  placeholder: string
}

export const SCOPES: Record<Exclude<ScopeId, 'all'>, Scope> = {
  chat: { label: 'Chat', placeholder: 'Search conversations' },
  inbox: { label: 'Inbox', placeholder: 'Search calls & SMS' },
  calls: { label: 'Calls', placeholder: 'Search calls' },
  sms: { label: 'SMS', placeholder: 'Search SMS' },
  contacts: { label: 'Contacts', placeholder: 'Search contacts' },
  tasks: { label: 'Tasks', placeholder: 'Search tasks' },
  notes: { label: 'Notes', placeholder: 'Search notes' },
  users: { label: 'Team', placeholder: 'Search team' },
}

const prefixes: Record<string, Exclude<ScopeId, 'all'>> = {
  '/chats': 'chat',
  '/inbox': 'inbox',
  '/calls': 'calls',
  '/sms': 'sms',
  '/contacts': 'contacts',
  '/tasks': 'tasks',
  '/notes': 'notes',
  '/team': 'users',
}

/** Each page searches its own things first. */
export function scopeOfPath(path: string): Exclude<ScopeId, 'all'> | null {
  return prefixes[/^\/[^/]*/.exec(path)?.[0] ?? ''] ?? null
}

/** The chips above the results. "Chats" and "Channels" lead to the same list of rooms. */
export const SCOPE_CHIPS: readonly { label: string; icon: LucideIcon; scope: ScopeId }[] = [
  { label: 'All', icon: Search, scope: 'all' },
  { label: 'Calls', icon: Phone, scope: 'calls' },
  { label: 'SMS', icon: MessageSquare, scope: 'sms' },
  { label: 'Chats', icon: MessagesSquare, scope: 'chat' },
  { label: 'Channels', icon: Hash, scope: 'chat' },
  { label: 'Tasks', icon: SquareKanban, scope: 'tasks' },
  { label: 'Notes', icon: StickyNote, scope: 'notes' },
  { label: 'Contacts', icon: UserRound, scope: 'contacts' },
  { label: 'Team', icon: UsersRound, scope: 'users' },
]

/** "Inbox" stands for calls and SMS together. */
export function isInScope(section: ScopeId, scope: ScopeId): boolean {
  return (
    scope === 'all' || scope === section || (scope === 'inbox' && (section === 'calls' || section === 'sms'))
  )
}
