import type {
  DeliveryLogEntry,
  MailboxTag,
  MailFolder,
  OutboxStatus,
} from '../../../features/email/emailRecords.ts'
import type { Directory } from '../directory.ts'
import { samplePdf } from '../files.ts'
import type { Realtime } from '../realtime.ts'
import { type Exchange, invalid, notFound, type WebServer } from '../webServer.ts'
import { type FirstConversation, firstMail } from './firstMail.ts'
import { type Mailbox, Mailboxes } from './mailboxes.ts'
import { olderMail } from './olderMail.ts'
import { serveSignIns } from './signIns.ts'
import { MailTexts } from './texts.ts'
import { addressOf, readWritten, UNREACHABLE_ADDRESS } from './written.ts'

/** One mail in one mailbox. Sender and recipients each keep their own. */
export interface KeptMail {
  id: string
  threadId: string
  accountId: string
  folder: MailFolder
  direction: 'inbound' | 'outbound'
  sender: string
  to: string[]
  cc: string[]
  subject: string | null
  bodyText: string
  bodyHtml: string | null
  sentAt: string
  isRead: boolean
  readAt: string | null
  files: File[]
  /** Ids of the mailbox's tags. */
  tagIds: string[]
  /** How sent mail fares. */
  status?: OutboxStatus
  deliveryError?: string | null
  log: DeliveryLogEntry[]
}

type NewMail = Partial<KeptMail> & Pick<KeptMail, 'sender' | 'to' | 'subject' | 'bodyText'>

/** The mail of all mailboxes. */
export class Mail {
  readonly boxes: Mailboxes
  readonly texts: MailTexts
  /** In the order in which it came. */
  readonly mails: KeptMail[] = []
  /** Mail that is still at the provider: asked for, it comes. By the id of its mailbox. */
  readonly #atProvider = new Map<string, NewMail[]>()
  readonly #notifier: Realtime

  constructor(directory: Directory, notifier: Realtime) {
    this.boxes = new Mailboxes(directory)
    this.texts = new MailTexts(directory)
    this.#notifier = notifier
    for (const conversation of firstMail) this.#addConversation(conversation)
    const returns = this.boxes.at('returns@larkfield.example.com')
    const to = [returns.emailAddress]
    for (const mail of olderMail(1010, { daysBack: 8 })) this.add(returns, { ...mail, to })
    const support = this.boxes.at('support@larkfield.example.com')
    const older = olderMail(60, { daysBack: 30 }).map(mail => ({ ...mail, to: [support.emailAddress] }))
    this.#atProvider.set(support.id, older)
  }

  /** A mail arrives, and whoever sees the mailbox hears of it. */
  receive(address: string, mail: Partial<NewMail> = {}): KeptMail {
    const mailbox = this.boxes.at(address)
    const received = this.add(mailbox, {
      sender: 'Maya Ortiz <maya.ortiz@example.com>',
      to: [mailbox.emailAddress],
      subject: 'One more question',
      bodyText: 'When will the desks arrive?',
      ...mail,
    })
    this.#announce(mailbox, received)
    return received
  }

  /** Puts a mail into a mailbox without a word to anybody. */
  add({ id: accountId }: Mailbox, mail: NewMail): KeptMail {
    const id = crypto.randomUUID()
    const added: KeptMail = {
      id,
      threadId: id,
      accountId,
      folder: 'INBOX',
      direction: 'inbound',
      cc: [],
      bodyHtml: null,
      sentAt: new Date().toISOString(),
      isRead: false,
      readAt: null,
      files: [],
      tagIds: [],
      log: [],
      ...mail,
    }
    this.mails.push(added)
    return added
  }

  serve(web: WebServer): void {
    this.boxes.serve(web)
    serveSignIns(web, this.boxes)
    this.texts.serve(web)
    this.#serveInbox(web)
    this.#serveOutbox(web)
    this.#serveTags(web)
    web.on('GET /api/emails/search', exchange => {
      const words = exchange.query.get('q')?.toLowerCase() ?? ''
      const found = this.#asked(exchange)
        .filter(({ sender, to, subject, bodyText }) =>
          [sender, ...to, subject, bodyText].join(' ').toLowerCase().includes(words),
        )
        .map(mail => ({ ...this.#record(mail), snippet: marked(snippetOf(mail), words) }))
      return { items: newestFirst(found, 'receivedAt').slice(0, limitOf(exchange)), total: found.length }
    })
  }

  #serveInbox(web: WebServer): void {
    web.on('GET /api/inbox/threads', exchange => {
      const found = this.#threads(this.#received(exchange))
      const { query } = exchange
      const unread = query.get('unreadOnly') === 'true' ? found.filter(({ isRead }) => !isRead) : found
      return page(exchange, unread, query.get('beforeThreadId'))
    })
    web.on('GET /api/inbox/emails', exchange => {
      const found = newestFirst(this.#received(exchange).map(this.#record), 'receivedAt')
      return { items: found.slice(0, limitOf(exchange)), total: found.length }
    })
    web.on('GET /api/inbox/emails/unread-count', exchange => {
      exchange.query.set('folder', 'INBOX')
      return { unreadCount: this.#received(exchange).filter(({ isRead }) => !isRead).length }
    })
    web.on('POST /api/inbox/backfill', exchange => {
      const mailboxes = this.#mailboxes(exchange).filter(({ id }) => this.#atProvider.has(id))
      if (mailboxes.length === 0 || exchange.query.get('folder') !== 'INBOX') return { status: 'skipped' }
      const bring = () => {
        for (const mailbox of mailboxes) {
          for (const mail of this.#atProvider.get(mailbox.id) ?? []) this.add(mailbox, mail)
          this.#atProvider.delete(mailbox.id)
        }
      }
      setTimeout(bring, PROVIDER_TIME).unref()
      return { status: 'queued' }
    })

    const one = '/api/inbox/emails/:account/:mail'
    web.on(`GET ${one}`, exchange => this.#record(this.#find(exchange)))
    web.on(`GET ${one}/thread`, exchange => {
      const anchor = this.#find(exchange)
      const { query } = exchange
      const messages = this.#thread(anchor).filter(
        ({ sentAt }) =>
          (!query.has('upToAnchor') || sentAt <= anchor.sentAt) &&
          (!query.has('fromAnchor') || sentAt >= anchor.sentAt),
      )
      return { subject: anchor.subject, messages: messages.map(this.#record) }
    })
    web.on(`GET ${one}/attachments/:index`, exchange => {
      const file = this.#find(exchange).files[Number(exchange.params.index)]
      if (!file) throw notFound()
      return file
    })
    web.on(`GET ${one}/message`, exchange => {
      const { sender, to, subject, sentAt, bodyText } = this.#find(exchange)
      const date = new Date(sentAt).toUTCString()
      const head = `From: ${sender}\r\nTo: ${to.join(', ')}\r\nSubject: ${subject ?? ''}\r\nDate: ${date}`
      return new Blob([`${head}\r\n\r\n${bodyText}\r\n`], { type: 'message/rfc822' })
    })

    const mark = (action: string, isRead: boolean, isThread: boolean) =>
      web.on(`POST ${one}/${action}`, exchange => {
        const mail = this.#find(exchange)
        const readAt = isRead ? new Date().toISOString() : null
        for (const one of isThread ? this.#thread(mail) : [mail]) Object.assign(one, { isRead, readAt })
        exchange.afterwards(() =>
          this.#tell(this.#mailboxOf(mail), isRead ? 'email.read' : 'email.unread', {
            ...{ accountId: mail.accountId, emailId: mail.id, threadId: mail.threadId },
            ...{ isRead, thread: isThread },
          }),
        )
        return this.#record(mail)
      })
    mark('read', true, false)
    mark('read-thread', true, true)
    mark('unread-thread', false, true)

    const move = (action: string, folder: MailFolder) =>
      web.on(`POST ${one}/${action}`, exchange => {
        const mail = this.#find(exchange, folder === 'TRASH' ? 'send' : 'read')
        for (const one of this.#thread(mail)) if (one.direction === 'inbound') one.folder = folder
        exchange.afterwards(() => this.#tell(this.#mailboxOf(mail), 'email.changed', {}))
        return {}
      })
    move('archive-thread', 'ARCHIVE')
    move('trash-thread', 'TRASH')
  }

  #serveOutbox(web: WebServer): void {
    const sent = (exchange: Exchange) => {
      const status = exchange.query.get('status')
      return this.#asked(exchange).filter(
        mail => mail.direction === 'outbound' && (!status || mail.status === status),
      )
    }
    web.on('GET /api/outbox/threads', exchange => page(exchange, this.#threads(sent(exchange))))
    web.on('GET /api/outbox/emails', exchange => {
      const found = newestFirst(sent(exchange).map(this.#record), 'receivedAt')
      return { items: found.slice(0, limitOf(exchange)), total: found.length }
    })
    const one = '/api/outbox/emails/:account/:mail'
    web.on(`GET ${one}`, exchange => this.#record(this.#find(exchange)))
    web.on(`GET ${one}/delivery-log`, exchange => ({ items: this.#find(exchange).log }))

    web.on('POST /api/outbox/emails', exchange => {
      const { accountId, ...written } = readWritten(exchange, this.texts)
      return this.#send(exchange, this.boxes.take(exchange.user, accountId, 'send'), written)
    })
    web.on(`POST ${one}/reply`, exchange => {
      const answered = this.#find(exchange, 'send')
      const { accountId: _, ...written } = readWritten(exchange, this.texts)
      const to = answered.direction === 'inbound' ? [answered.sender] : answered.to
      const { threadId } = answered
      return this.#send(exchange, this.#mailboxOf(answered), { ...written, to, threadId })
    })
  }

  /** Takes a mail at once and delivers it after the answer; colleagues get theirs in their own mailbox. */
  #send({ afterwards }: Exchange, mailbox: Mailbox, written: Omit<NewMail, 'sender'>) {
    const sent = this.add(mailbox, {
      ...written,
      sender: `${mailbox.displayName ?? ''} <${mailbox.emailAddress}>`.trim(),
      folder: 'SENT',
      direction: 'outbound',
      isRead: true,
    })
    deliver(sent, 'pending_delivery')
    afterwards(() => {
      const addresses = [...sent.to, ...sent.cc].map(addressOf)
      deliver(sent, addresses.includes(UNREACHABLE_ADDRESS) ? 'failed' : 'sent')
      // The provider reports the mailbox's own copy like any other mail.
      this.#announce(mailbox, sent)
      const { threadId, sender, to, cc, subject, bodyText, bodyHtml, files } = sent
      for (const { emailAddress } of this.boxes.mailboxes) {
        if (!addresses.includes(emailAddress)) continue
        this.receive(emailAddress, { threadId, sender, to, cc, subject, bodyText, bodyHtml, files })
      }
    })
    return this.#record(sent)
  }

  #serveTags(web: WebServer): void {
    web.on('GET /api/mailboxes/:id/tags', ({ user, params }) => ({
      items: this.boxes.take(user, params.id).tags,
    }))
    web.on('POST /api/mailboxes/:id/tags', ({ user, params, body: { name, color } }) => {
      const mailbox = this.boxes.take(user, params.id)
      if (!name?.trim()) throw invalid('name', 'This value should not be blank.')
      if (mailbox.tags.some(tag => tag.name === name)) throw invalid('name', 'This tag exists already.')
      return addTag(mailbox, name, color)
    })
    const change = (apply: (mail: KeptMail, tagId: string) => void) => (exchange: Exchange) => {
      const mail = this.#find(exchange)
      const tagId = exchange.params.tag ?? exchange.body.tagId
      if (!this.#mailboxOf(mail).tags.some(({ id }) => id === tagId)) throw notFound()
      apply(mail, tagId)
      exchange.afterwards(() => this.#tell(this.#mailboxOf(mail), 'email.changed', {}))
      return this.#record(mail)
    }
    web.on(
      'POST /api/accounts/:account/emails/:mail/tags',
      change((mail, tagId) => {
        mail.tagIds = [...new Set([...mail.tagIds, tagId])]
      }),
    )
    web.on(
      'DELETE /api/accounts/:account/emails/:mail/tags/:tag',
      change((mail, tagId) => {
        mail.tagIds = mail.tagIds.filter(id => id !== tagId)
      }),
    )
  }

  #addConversation(conversation: FirstConversation) {
    const {
      mailbox: address,
      peer,
      subject,
      messages,
      folder,
      isUnread,
      tags = [],
      labels = [],
    } = conversation
    const mailbox = this.boxes.at(address)
    const threadId = crypto.randomUUID()
    const own = `${mailbox.displayName} <${mailbox.emailAddress}>`
    const idOf = (type: MailboxTag['type']) => (name: string) =>
      (mailbox.tags.find(tag => tag.name === name) ?? addTag(mailbox, name, null, type)).id
    const tagIds = [...tags.map(idOf('user')), ...labels.map(idOf('system'))]
    for (const [index, { text, html, isOwn, at, files = [], status = 'sent' }] of messages.entries()) {
      const isRead = isOwn || !isUnread || index < messages.length - 1
      const mail = this.add(mailbox, {
        threadId,
        subject: subject && index > 0 ? `Re: ${subject}` : subject,
        bodyText: text,
        bodyHtml: html ?? null,
        sender: isOwn ? own : peer,
        to: [isOwn ? peer : mailbox.emailAddress],
        sentAt: at,
        isRead,
        readAt: isRead ? at : null,
        files: files.map(samplePdf),
        tagIds,
        folder: isOwn ? 'SENT' : (folder ?? 'INBOX'),
        direction: isOwn ? 'outbound' : 'inbound',
      })
      if (isOwn) deliver(mail, status)
    }
  }

  /** The mail of the mailbox asked for, else of all that the member sees. */
  #asked(exchange: Exchange): KeptMail[] {
    const ids = this.#mailboxes(exchange).map(({ id }) => id)
    return this.mails.filter(({ accountId }) => ids.includes(accountId))
  }

  #mailboxes({ user, query }: Exchange): Mailbox[] {
    const account = query.get('accountId')
    return account ? [this.boxes.take(user, account)] : this.boxes.of(user)
  }

  /** Received mail in the folder and with one of the tags asked for. */
  #received(exchange: Exchange): KeptMail[] {
    const folder = exchange.query.get('folder') ?? 'INBOX'
    const tagIds = exchange.query.get('tagIds')?.split(',')
    return this.#asked(exchange).filter(
      mail =>
        mail.direction === 'inbound' &&
        (folder === 'ALL' ? mail.folder !== 'TRASH' && mail.folder !== 'SPAM' : mail.folder === folder) &&
        (!tagIds || mail.tagIds.some(id => tagIds.includes(id))),
    )
  }

  /** One row for each conversation that has some of this mail, the newest first. */
  #threads(mails: KeptMail[]) {
    const rows = [...Map.groupBy(mails, ({ accountId, threadId }) => `${accountId}:${threadId}`).values()]
    return newestFirst(
      rows.map(mails => {
        const newest = mails.toSorted((a, b) => a.sentAt.localeCompare(b.sentAt)).at(-1)!
        const { id, threadId, accountId, subject, sentAt, status, direction } = newest
        // A row names the other side.
        const sender = direction === 'outbound' ? newest.to[0]! : newest.sender
        const all = this.#thread(newest)
        const unreadCount = all.filter(({ isRead }) => !isRead).length
        const tagIds = new Set(all.flatMap(mail => mail.tagIds))
        return {
          ...{ threadId, accountId, anchorEmailId: id, subject: subject ?? '', sender, status },
          messageCount: all.length,
          unreadCount,
          latestMessageAt: sentAt,
          snippet: snippetOf(newest),
          participants: [...new Set(all.map(({ sender }) => sender))],
          isRead: unreadCount === 0,
          tags: this.#mailboxOf(newest).tags.filter(tag => tagIds.has(tag.id)),
          attachmentCount: all.reduce((sum, { files }) => sum + files.length, 0),
        }
      }),
      'latestMessageAt',
    )
  }

  /** The whole conversation, oldest first. */
  #thread({ accountId, threadId }: KeptMail): KeptMail[] {
    return this.mails
      .filter(mail => mail.accountId === accountId && mail.threadId === threadId)
      .sort((a, b) => a.sentAt.localeCompare(b.sentAt))
  }

  #find({ user, params }: Exchange, permission: 'read' | 'send' = 'read'): KeptMail {
    const mailbox = this.boxes.take(user, params.account, permission)
    const mail = this.mails.find(({ id, accountId }) => id === params.mail && accountId === mailbox.id)
    if (!mail) throw notFound()
    return mail
  }

  #mailboxOf({ accountId }: KeptMail): Mailbox {
    return this.boxes.mailboxes.find(({ id }) => id === accountId)!
  }

  readonly #record = (mail: KeptMail) => {
    const { files, tagIds, log: _, ...fields } = mail
    const { emailAddress, provider, tags } = this.#mailboxOf(mail)
    return {
      ...fields,
      accountEmail: emailAddress,
      provider,
      snippet: snippetOf(mail),
      receivedAt: mail.sentAt,
      attachmentCount: files.length,
      attachments: files.map(({ name, size, type }, index) => ({ index, filename: name, size, mime: type })),
      tags: tags.filter(({ id }) => tagIds.includes(id)),
    }
  }

  #announce(mailbox: Mailbox, { id, accountId, sender, subject, sentAt }: KeptMail): void {
    const content = JSON.stringify({ emailId: id, accountId, sender, subject })
    const notice = { id: Date.now(), title: `New email from ${sender}`, description: subject, content }
    this.#tell(mailbox, 'new.email', { ...notice, createdAt: sentAt })
  }

  #tell(mailbox: Mailbox, event: string, payload: unknown): void {
    this.#notifier.send(event, payload, this.boxes.usersOf(mailbox))
  }
}

/** How long a provider takes to hand over older mail. */
const PROVIDER_TIME = 3000

const escaped = (text: string) => text.replace(/[&<>]/g, sign => `&#${sign.charCodeAt(0)};`)

/** Encloses the words that were looked for, as the search does. */
function marked(text: string, words: string): string {
  const at = text.toLowerCase().indexOf(words)
  if (at < 0 || !words) return escaped(text)
  const end = at + words.length
  return `${escaped(text.slice(0, at))}<em>${escaped(text.slice(at, end))}</em>${escaped(text.slice(end))}`
}

const snippetOf = ({ bodyText }: KeptMail) => bodyText.replace(/\s+/g, ' ').slice(0, 120)

const limitOf = ({ query }: Exchange) => Number(query.get('limit') ?? 50)

function newestFirst<Field extends string, Row extends Record<Field, string>>(
  rows: Row[],
  time: Field,
): Row[] {
  return rows.sort((a, b) => b[time].localeCompare(a[time]))
}

/** The rows older than the cursor; those of the same moment go on after the one it names. */
function page(
  exchange: Exchange,
  rows: { threadId: string; latestMessageAt: string }[],
  beforeThreadId?: string | null,
) {
  const before = exchange.query.get('before')
  const last = rows.findIndex(({ threadId }) => threadId === beforeThreadId)
  const older = rows.filter(
    ({ latestMessageAt }, index) =>
      !before || latestMessageAt < before || (last >= 0 && latestMessageAt === before && index > last),
  )
  const items = older.slice(0, limitOf(exchange))
  return { items, total: rows.length, hasMore: items.length < older.length, fillQueued: false }
}

function addTag(
  mailbox: Mailbox,
  name: string,
  color: string | null,
  type: MailboxTag['type'] = 'user',
): MailboxTag {
  const tag: MailboxTag = {
    ...{ id: crypto.randomUUID(), mailboxId: mailbox.mailboxId, name, color },
    type,
    providerSpecificId: type === 'system' ? name : null,
  }
  mailbox.tags.push(tag)
  return tag
}

/** Writes down how a sent mail fares. */
export function deliver(mail: KeptMail, status: OutboxStatus): void {
  const refusal = status === 'failed' ? 'The mailbox of the recipient does not exist.' : null
  const note = (event: string, httpStatus: number | null, errorMessage: string | null = null) =>
    mail.log.push({
      ...{ id: crypto.randomUUID(), event, httpStatus, errorMessage },
      createdAt: mail.sentAt,
      provider: 'smtp',
    })
  mail.status = status
  mail.deliveryError = refusal
  if (mail.log.length === 0) note('queued', null)
  if (status === 'sent') note('delivered', 250)
  if (refusal) note('delivery_failed', 550, refusal)
}
