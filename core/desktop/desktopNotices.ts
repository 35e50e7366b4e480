interface NoticeBase {
  /** Of the thing announced; the host lists each id once. */
  id: string | number
  /** ISO time. */
  createdAt: string
}

export interface SmsNotice extends NoticeBase {
  type: 'sms'
  id: number
  conversationId?: number
  /** The customer's number. */
  from: string
  /** The own number that received it. */
  to: string
  message: string
}

export interface ChatNotice extends NoticeBase {
  type: 'chat'
  id: string
  messageId: string
  roomId: string
  roomName: string
  roomType: 'direct' | 'public'
  senderName: string
  /** May hold markup. */
  message: string
}

export interface EmailNotice extends NoticeBase {
  type: 'email'
  id: string
  /** Where it is not the id of the notice. */
  emailId?: string
  accountId: string
  sender: string
  subject: string
  notificationId?: string | number
}

export interface TaskNotice extends NoticeBase {
  type: 'task'
  id: string
  title: string
  assignerName: string
}

interface CalendarNotice extends NoticeBase {
  type: 'calendar'
  id: string
  eventId: string
  title: string
  /** ISO time. */
  startsAt: string
  /** Of one that takes several days, as it is shown: "Jan 2". */
  lastDay?: string
}

/** What a page has the host show beside the screen's corner while the user works elsewhere. */
export type DesktopNotice = SmsNotice | ChatNotice | EmailNotice | TaskNotice | CalendarNotice

/** The host adds the type: it knows it from the message that brought the notice. */
export type NewNotice<T extends DesktopNotice> = Omit<T, 'type'>
