import { create } from 'zustand'
import { appBus } from '@/core/appBus'

interface EmailUnread {
  /** In all mailboxes together: the number that the frame shows on every page. */
  total: number
  /** Of those mailboxes that a screen has asked for. */
  byAccount: Record<string, number>
}

const none: EmailUnread = { total: 0, byAccount: {} }

/** How much mail is unread. Apart from the lists, which the frame does not wait for. */
export const useEmailUnreadStore = create<EmailUnread>()(() => none)

appBus.on('auth:logout', () => useEmailUnreadStore.setState(none))
