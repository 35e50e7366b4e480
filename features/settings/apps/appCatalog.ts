import { Bot, Calendar, type LucideIcon, Mail, MessageCircle, SquareKanban, StickyNote } from 'lucide-react'
import { DeskPhoneIcon } from './deskPhoneIcon.ts'

export const APPS_HREF = '/settings/apps'
export const appAboutHref = (id: string) => `${APPS_HREF}/${id}`

export const APP_CATEGORIES = [
  { id: 'communication', label: 'Communication' },
  { id: 'productivity', label: 'Productivity' },
  { id: 'ai', label: 'AI' },
  { id: 'telephony', label: 'Telephony' },
] as const

export interface AppCatalogEntry {
  id: string
  name: string
  tagline: string
  description: string
  highlights: readonly string[]
  dataAccess: readonly string[]
  icon: LucideIcon
  tint: 'chart-1' | 'chart-2' | 'chart-3' | 'chart-4' | 'chart-5' | 'primary'
  category: (typeof APP_CATEGORIES)[number]['id']
  /** The navigation item that the app adds to the sidebar. */
  navId?: string
  openHref?: string
  settingsTabs: readonly { label: string; href: string }[]
  comingSoon?: boolean
  adminOnly?: boolean
}

/** Optional features, each of which the user can add to the sidebar or take away. */
export const APP_CATALOG: readonly AppCatalogEntry[] = [
  {
    id: 'email',
    name: 'Email',
    tagline: 'Shared and personal mailboxes next to your calls and texts.',
    description:
      'Connect Gmail, Microsoft 365 or any IMAP/SMTP mailbox and work email from the same inbox as calls and SMS. Share mailboxes with teammates, reply with templates and tag threads.',
    highlights: [
      'Gmail, Microsoft 365 and custom IMAP/SMTP',
      'Shared mailboxes with per-member permissions',
      'Reusable templates and signatures',
      'New-mail notifications on the desktop',
    ],
    dataAccess: [
      'Reads and sends mail for the mailboxes you connect',
      'Mailbox access is shared only with the teammates you choose',
    ],
    icon: Mail,
    tint: 'chart-1',
    category: 'communication',
    navId: 'email',
    openHref: '/email',
    settingsTabs: [
      { label: 'Mailboxes', href: '/settings/email-accounts' },
      { label: 'Templates', href: '/settings/email-templates' },
    ],
  },
  {
    id: 'google-chat',
    name: 'Google Chat',
    tagline: 'Your Google Chat spaces and DMs inside Marnu.',
    description:
      'Read and reply to Google Chat spaces and direct messages without leaving Marnu, and share a Google Chat thread into a conversation.',
    highlights: [
      'Spaces and direct messages',
      'Desktop notifications for new messages',
      'Share a thread into a Marnu conversation',
    ],
    dataAccess: ['Reads and sends Google Chat messages for the Google account you connect'],
    icon: MessageCircle,
    tint: 'chart-2',
    category: 'communication',
    settingsTabs: [],
    comingSoon: true,
  },
  {
    id: 'calendar',
    name: 'Calendar',
    tagline: 'Google Calendar events, reminders and meeting links.',
    description:
      'Connect Google Calendar to see your events next to your conversations, get reminders before meetings and schedule events from a call or a chat.',
    highlights: [
      'Two-way sync with Google Calendar',
      'Reminders before each event',
      'Create events from calls, SMS and chat',
    ],
    dataAccess: ['Reads and edits events on the calendars you connect'],
    icon: Calendar,
    tint: 'chart-3',
    category: 'productivity',
    navId: 'calendar',
    openHref: '/calendar',
    settingsTabs: [{ label: 'Accounts', href: '/settings/calendar' }],
  },
  {
    id: 'tasks',
    name: 'Tasks',
    tagline: 'Boards, assignees and due dates for the whole team.',
    description:
      'Plan work in shared workspaces: boards, assignees, due dates, mentions and attachments, with a notification when a task is assigned to you.',
    highlights: [
      'Boards per task workspace',
      'Assignees, due dates and mentions',
      'Attachments on every task',
    ],
    dataAccess: ['Tasks are visible to the members of each task workspace'],
    icon: SquareKanban,
    tint: 'chart-4',
    category: 'productivity',
    navId: 'tasks',
    openHref: '/tasks',
    settingsTabs: [],
  },
  {
    id: 'notes',
    name: 'Notes',
    tagline: 'Notes on contacts and conversations, searchable in one place.',
    description:
      'Keep notes on contacts and conversations and find them again from a single list, with attachments and links back to the call or message they belong to.',
    highlights: ['Notes on contacts and conversations', 'Attachments', 'One searchable list of everything'],
    dataAccess: ['Notes are visible to your team'],
    icon: StickyNote,
    tint: 'chart-5',
    category: 'productivity',
    navId: 'notes',
    openHref: '/notes',
    settingsTabs: [],
  },
  {
    id: 'voice-agents',
    name: 'Voice Agents',
    tagline: 'AI agents that answer and handle calls for you.',
    description:
      'Create AI voice agents with their own voice, language, greeting and instructions, so callers get an answer around the clock.',
    highlights: [
      "Write the agent's instructions and first message",
      'Pick a voice from the voice library',
      'Multilingual agents',
      'Assign an agent to a step in the call flow',
    ],
    dataAccess: ['Agents hear and respond to the calls they answer'],
    icon: Bot,
    tint: 'primary',
    category: 'ai',
    settingsTabs: [{ label: 'Agents', href: '/settings/voice-agents' }],
    adminOnly: true,
  },
  {
    id: 'devices',
    name: 'Desk Phones',
    tagline: 'Provision SIP desk phones and assign them to members.',
    description:
      'Register desk phones, assign each one to a member and keep their SIP credentials and time zone in one place.',
    highlights: ['Provision SIP desk phones', 'Assign a phone to a member', 'Per-device time zone'],
    dataAccess: ["Desk phones register with your members' SIP lines"],
    icon: DeskPhoneIcon,
    tint: 'chart-2',
    category: 'telephony',
    settingsTabs: [{ label: 'Phones', href: '/settings/devices' }],
    adminOnly: true,
  },
]

export function getApp(id: string): AppCatalogEntry | undefined {
  return APP_CATALOG.find(app => app.id === id)
}

/** The app whose own page or settings tab the path belongs to. */
export function appForSettingsPath(path: string): AppCatalogEntry | undefined {
  return APP_CATALOG.find(
    app =>
      path === appAboutHref(app.id) ||
      app.settingsTabs.some(tab => path === tab.href || path.startsWith(`${tab.href}/`)),
  )
}
