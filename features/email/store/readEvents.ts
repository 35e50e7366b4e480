import type { InboxThread } from '../emailRecords'

/** That mail was read, or marked unread: here, in another program or at the provider. */
export interface ReadEvent {
  accountId?: string
  emailId?: string
  threadId?: string
  isRead?: boolean
  /** The whole conversation. */
  thread: boolean
}

function toObject(value: unknown): Record<string, unknown> | null {
  if (typeof value !== 'string') return value && typeof value === 'object' ? (value as never) : null
  try {
    return toObject(JSON.parse(value) || null)
  } catch {
    return null
  }
}

const textOf = (value: unknown) => (typeof value === 'string' && value ? value : undefined)

/** The fields may lie in the event itself, or in its content, as text or not. Null when they name no mail. */
export function parseEmailReadStatePayload(payload: unknown): ReadEvent | null {
  const event = toObject(payload)
  if (!event) return null
  const source =
    (typeof event.content === 'string' ? toObject(event.content) : null) ?? toObject(event.data) ?? event
  const emailId = textOf(source.emailId) ?? textOf(source.id)
  const threadId = textOf(source.threadId) ?? textOf(source.threadRootId)
  if (!emailId && !threadId) return null
  return {
    accountId: textOf(source.accountId),
    emailId,
    threadId,
    isRead: typeof source.isRead === 'boolean' ? source.isRead : undefined,
    thread: source.thread === true,
  }
}

/** The conversation that an event is about, in its own mailbox if it is listed there. */
export function findInboxThreadForReadEvent(
  threads: readonly InboxThread[],
  { accountId, emailId, threadId }: Pick<ReadEvent, 'accountId' | 'emailId' | 'threadId'>,
): InboxThread | undefined {
  const found = threads.filter(
    thread =>
      (emailId && [thread.anchorEmailId, thread.threadId].includes(emailId)) ||
      (threadId && thread.threadId === threadId),
  )
  return found.find(thread => thread.accountId === accountId) ?? found[0]
}
