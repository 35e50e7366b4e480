import {
  Building2,
  Calendar,
  ChartColumn,
  Contact,
  Hash,
  Inbox,
  type LucideIcon,
  Mail,
  MessageSquare,
  Phone,
  SquareKanban,
  StickyNote,
  User,
  Users,
} from 'lucide-react'

export type NavSectionId = 'conversations' | 'chat' | 'workspace' | 'insights'

export interface NavItem {
  id: string
  href: string
  icon: LucideIcon
  label: string
  section: NavSectionId
}

export const NAV_SECTIONS: readonly { id: NavSectionId; label: string }[] = [
  { id: 'conversations', label: 'Inboxes' },
  { id: 'chat', label: 'Chat' },
  { id: 'workspace', label: 'Workspace' },
  { id: 'insights', label: 'Insights' },
]

/** The program's destinations; this order holds wherever they are listed. */
export const ALL_NAV_ITEMS: readonly NavItem[] = [
  { id: 'inbox', href: '/inbox', icon: Inbox, label: 'Inbox', section: 'conversations' },
  { id: 'calls', href: '/calls', icon: Phone, label: 'Calls', section: 'conversations' },
  { id: 'sms', href: '/sms', icon: MessageSquare, label: 'SMS', section: 'conversations' },
  { id: 'email', href: '/email', icon: Mail, label: 'Email', section: 'conversations' },
  { id: 'direct', href: '/chats/direct', icon: User, label: 'Direct', section: 'chat' },
  { id: 'channels', href: '/chats/channels', icon: Hash, label: 'Channels', section: 'chat' },
  { id: 'departments', href: '/chats/departments', icon: Building2, label: 'Departments', section: 'chat' },
  { id: 'contacts', href: '/contacts', icon: Contact, label: 'Contacts', section: 'workspace' },
  { id: 'tasks', href: '/tasks', icon: SquareKanban, label: 'Tasks', section: 'workspace' },
  { id: 'calendar', href: '/calendar', icon: Calendar, label: 'Calendar', section: 'workspace' },
  { id: 'notes', href: '/notes', icon: StickyNote, label: 'Notes', section: 'workspace' },
  { id: 'analytics', href: '/analytics', icon: ChartColumn, label: 'Analytics', section: 'insights' },
  { id: 'team', href: '/team', icon: Users, label: 'Team', section: 'insights' },
]

export const ALL_NAV_IDS: readonly string[] = ALL_NAV_ITEMS.map(item => item.id)

/** Known ids only, once each, in the order of the list above. */
export function inNavOrder(ids: readonly string[]): string[] {
  return ALL_NAV_IDS.filter(id => ids.includes(id))
}

/** True on the destination's own page and on every page below it. */
export function isAtOrBelow(path: string, href: string): boolean {
  return path === href || path.startsWith(`${href}/`)
}
