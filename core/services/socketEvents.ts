/**
 * Every event of the three sockets. A new one is a line here; a misspelt one does not compile.
 *
 * `Raw` is a record as the service writes it. It cannot be read here: the feature that owns it
 * names its type where it listens, and turns it into its own record once, at that door.
 *
 *     notifierSocket.on('task.updated', (task: ApiTask) => store().apply([toTask(task)]))
 */
type Raw = never

export interface HistoryEvents {
  newCall: { item: Raw }
  newSms: { item: Raw }
  smsStatus: Raw
  transcriptCreated: { conversationItemId: number; transcript: Raw }
  reactionCreated: { conversationItemId: number; reaction: Raw }
  reactionDeleted: { conversationItemId: number; reactionUuid: string }
  conversationRead: { conversationId: number }
  conversationUnread: { conversationId: number; unreadCount: number }
  conversationsAllRead: { ownerNumber: string }
}

export interface ChatEvents {
  message_created: Raw
  message_updated: Raw
  message_deleted: { id: string }
  message_pinned: Raw
  message_unpinned: Raw
  room_created: Raw
  room_updated: Raw
  room_deleted: Raw
  room_department_created: { roomId: string }
  room_department_deleted: { roomId: string }
  department_user_deleted: Raw
  room_user_created: Raw
  typing: { roomId?: string; userUuid?: string }
}

type Changes<Noun extends string> = Record<`${Noun}.${'created' | 'updated' | 'deleted'}`, Raw>

export interface NotifierEvents extends Changes<'notification' | 'note' | 'task' | 'workspace' | 'status'> {
  'presence:snapshot': Raw
  'user:status': Raw
  'active-calls:snapshot': unknown
  'numbers:updated': { addedNumbers?: unknown[]; removedNumbers?: unknown[] }
  'workspace.member_added': Raw
  'workspace.member_removed': Raw
  'task.assigned': Raw
  'task.reassigned': Raw
  'task.status_changed': Raw
  'task.moved': Raw
  'task.due_date_changed': Raw
  'task.subtask_added': Raw
  'task.subtask_removed': Raw
  'new.email': Raw
  'email.read': Raw
  'email.unread': Raw
  'email.changed': Raw
  'permission.changed': { permissions?: unknown } | undefined
  'calendar.events.changed': unknown
  'calendar.calendars.changed': unknown
  'calendar.sync.ready': unknown
}

/** What the page tells the chat service. */
export interface ChatSignals {
  typing: { roomId: string; userUuids: string[] }
}

/** What the page tells the notifier. */
export interface NotifierSignals {
  'presence:set-status': [status: string]
  'active-calls:request': []
}
