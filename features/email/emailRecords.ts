import type { MailAccountAccess } from './mailAccountRules'

/** Records of the e-mail service. Ids are UUIDs, times ISO texts. */

type EmailAccountProvider = 'google' | 'microsoft' | 'imap_custom'

/** These sign in on the provider's own page. */
export type OAuthProvider = Exclude<EmailAccountProvider, 'imap_custom'>

/** What a colleague may do with a shared mailbox: "send" means read and send. */
export type MailboxPermission = 'read' | 'send'

/** A mailbox that the user can see: an own one, or one that somebody shares. */
export interface EmailAccount extends MailAccountAccess {
  id: string
  /** The mailbox behind the account; its tags hang on it. */
  mailboxId: string | null
  emailAddress: string
  displayName?: string | null
  provider: EmailAccountProvider
  status: 'active' | 'error' | 'disconnected'
  /** "syncing" while mail is being imported, "failed" after that went wrong. */
  syncStatus?: string | null
  syncSyncedCount?: number | null
  syncTotalCount?: number | null
  lastSyncedAt?: string | null
  createdAt?: string | null
  lastError?: string | null
  /** The servers, of custom mailboxes alone. */
  imapHost?: string | null
  imapPort?: number | null
  imapEncryption?: string | null
  smtpHost?: string | null
  smtpPort?: number | null
  smtpEncryption?: string | null
  /** Set where the mailbox is shared with the user. */
  permission?: MailboxPermission | null
}

/** What creates a custom mailbox. */
export interface ImapAccountPayload {
  provider: 'imap_custom'
  emailAddress: string
  displayName: string | null
  imapHost: string
  imapPort: number
  imapEncryption: string
  smtpHost: string
  smtpPort: number
  smtpEncryption: string
  password: string
}

/** One mailbox, shared with one colleague. */
export interface EmailMailboxGrant {
  /** Only in the list of all grants that the user has given. */
  accountId?: string
  granteeUserUuid: string
  permission: MailboxPermission
  grantorUserUuid: string
  createdAt: string
  updatedAt?: string | null
}

export interface MailboxGrantAuditEntry {
  id: string
  action: 'granted' | 'updated' | 'revoked'
  actorUserUuid: string
  granteeUserUuid: string
  payload?: { fromPermission?: MailboxPermission | null; toPermission?: MailboxPermission | null } | null
  createdAt: string
}

export interface MailboxTag {
  id: string
  mailboxId?: string
  /** Labels of the provider have names such as STARRED or CATEGORY_SOCIAL. */
  name: string
  color: string | null
  /** "system" for a label of the provider, "user" for a tag made in this program. */
  type: 'system' | 'user'
  providerSpecificId?: string | null
}

export type MailFolder = 'INBOX' | 'ARCHIVE' | 'TRASH' | 'SPAM' | 'DRAFT' | 'SENT'

/** What a list can ask for: one folder, or all but trash and spam. */
export type ListedFolder = MailFolder | 'ALL'

/** A conversation, as the lists show it. */
export interface InboxThread {
  threadId: string
  accountId: string
  /** The mail that stands for the conversation wherever one is asked for. */
  anchorEmailId: string
  subject: string
  messageCount: number
  unreadCount: number
  latestMessageAt: string
  snippet: string | null
  participants: string[]
  /** "Name <address>", or an address. */
  sender: string
  isRead: boolean
  tags: MailboxTag[]
  attachmentCount?: number
}

interface EmailAttachment {
  /** Names the file in a download. */
  index: number
  filename: string
  size: number
  mime?: string | null
}

export interface InboxEmail {
  id: string
  accountId: string
  accountEmail: string
  provider: EmailAccountProvider | ''
  folder: MailFolder
  direction: 'inbound' | 'outbound'
  sender: string
  to?: string[]
  subject: string | null
  snippet: string | null
  sentAt: string | null
  receivedAt: string
  isRead: boolean
  readAt: string | null
  attachmentCount: number
  attachments: EmailAttachment[]
  tags: MailboxTag[]
  bodyText?: string | null
  bodyHtml?: string | null
}

export interface InboxThreadDetail {
  subject: string | null
  messages: InboxEmail[]
}

export type OutboxStatus = 'pending_delivery' | 'sent' | 'failed'

export interface OutboxThread extends InboxThread {
  status: OutboxStatus
}

export interface OutboxEmail extends InboxEmail {
  status: OutboxStatus
  deliveryError?: string | null
}

export interface DeliveryLogEntry {
  id: string
  /** Words joined by underscores. */
  event: string
  createdAt: string
  provider?: string | null
  httpStatus?: number | null
  errorMessage?: string | null
}

/** "company" ones are there for everybody and kept by administrators. */
export type TemplateScope = 'personal' | 'company'

export interface TemplateParameter {
  /** Stands in the text as {{key}}. */
  key: string
  label: string
  required: boolean
  defaultValue: string
}

export interface EmailTemplate {
  id: string
  name: string
  subject: string
  bodyHtml: string
  parameters: TemplateParameter[]
  scope: TemplateScope
  ownerUserUuid: string
}

export interface EmailSignature {
  id: string
  name: string
  bodyHtml: string
  scope: TemplateScope
  ownerUserUuid: string
}

export type EmailTemplateChanges = Pick<EmailTemplate, 'name' | 'subject' | 'bodyHtml' | 'parameters'>
export type NewEmailTemplate = EmailTemplateChanges & Pick<EmailTemplate, 'scope'>
export type EmailSignatureChanges = Pick<EmailSignature, 'name' | 'bodyHtml'>
export type NewEmailSignature = EmailSignatureChanges & Pick<EmailSignature, 'scope'>
