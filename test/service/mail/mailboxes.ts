import { daysAgo, minutesAgo } from '../../../canned/data/clock.ts'
import type {
  EmailAccount,
  EmailMailboxGrant,
  MailboxGrantAuditEntry,
  MailboxPermission,
  MailboxTag,
} from '../../../features/email/emailRecords.ts'
import type { Directory, Member } from '../directory.ts'
import { paged } from '../lists.ts'
import { type Body, type Exchange, invalid, Refusal, type WebServer } from '../webServer.ts'

/** The mail servers let nobody in with it. */
export const REFUSED_PASSWORD = 'wrong'

type Settings = Omit<EmailAccount, 'accessKind' | 'permission' | 'isShared' | 'sharedWithCount' | 'mailboxId'>

export interface Mailbox extends Settings {
  /** The tags hang on it, not on the account. */
  mailboxId: string
  /** Uuid of the member who connected it. */
  owner: string
  grants: EmailMailboxGrant[]
  /** What happened to the grants, newest first. */
  audit: MailboxGrantAuditEntry[]
  tags: MailboxTag[]
}

const customServers = {
  imapHost: 'imap.larkfield.example.com',
  imapPort: 993,
  imapEncryption: 'ssl',
  smtpHost: 'smtp.larkfield.example.com',
  smtpPort: 465,
  smtpEncryption: 'ssl',
} as const

/** Members 1 to 7 have one each under their own address. These come on top. */
const sharedMailboxes = [
  { owner: 1, name: 'Sales', provider: 'google', grants: { 2: 'send', 4: 'read' } },
  { owner: 3, name: 'Support', provider: 'microsoft', grants: { 1: 'send', 5: 'send' } },
  { owner: 2, name: 'Returns', provider: 'google', grants: { 1: 'read' } },
] as const

/** Everybody's mailboxes, and who shares which with whom. */
export class Mailboxes {
  readonly mailboxes: Mailbox[] = []
  readonly #directory: Directory
  #lastNumber = 0

  constructor(directory: Directory) {
    this.#directory = directory
    for (const { uuid, email, firstName, lastName } of directory.members) {
      this.connect(uuid, { emailAddress: email, displayName: `${firstName} ${lastName}`, ...customServers })
    }
    for (const { owner, name, provider, grants } of sharedMailboxes) {
      const { uuid } = directory.member(owner)
      const emailAddress = `${name.toLowerCase()}@larkfield.example.com`
      const mailbox = this.connect(uuid, { emailAddress, displayName: name, provider })
      const wanted = Object.entries(grants).map(([member, permission]) => ({
        userUuid: directory.member(Number(member)).uuid,
        permission,
      }))
      this.#grant(mailbox, wanted, uuid)
    }
    const importing = { syncStatus: 'syncing', syncSyncedCount: 100, syncTotalCount: 500 }
    Object.assign(this.at('support@larkfield.example.com'), importing)
    this.connect(directory.member(1).uuid, {
      emailAddress: 'dana@whitfield.example.net',
      provider: 'google',
      status: 'error',
      lastError: 'The sign-in has expired.',
      lastSyncedAt: daysAgo(6),
    })
  }

  /** The mailbox with this address, such as "sales@larkfield.example.com". */
  at(address: string): Mailbox {
    const mailbox = this.mailboxes.find(({ emailAddress }) => emailAddress === address.toLowerCase())
    if (!mailbox) throw gone()
    return mailbox
  }

  connect(owner: string, fields: Partial<Settings> & Pick<Settings, 'emailAddress'>): Mailbox {
    const number = String(++this.#lastNumber).padStart(12, '0')
    const mailbox: Mailbox = {
      id: `a0000000-0000-4000-8000-${number}`,
      mailboxId: `b0000000-0000-4000-8000-${number}`,
      owner,
      displayName: null,
      provider: 'imap_custom',
      status: 'active',
      syncStatus: 'idle',
      syncSyncedCount: null,
      syncTotalCount: null,
      lastSyncedAt: minutesAgo(4),
      createdAt: daysAgo(90),
      lastError: null,
      grants: [],
      audit: [],
      tags: [],
      ...fields,
    }
    this.mailboxes.push(mailbox)
    return mailbox
  }

  /** Those that a member sees: the own ones first. */
  of({ uuid }: Member): Mailbox[] {
    const own = this.mailboxes.filter(({ owner }) => owner === uuid)
    const shared = this.mailboxes.filter(({ grants }) => grants.some(grant => grant.granteeUserUuid === uuid))
    return [...own, ...shared]
  }

  /** Uuids of those who see a mailbox. */
  usersOf({ owner, grants }: Mailbox): string[] {
    return [owner, ...grants.map(({ granteeUserUuid }) => granteeUserUuid)]
  }

  /** The mailbox that a request names, if the member may do this there. */
  take(user: Member, id: string | undefined, permission: MailboxPermission = 'read'): Mailbox {
    const mailbox = this.of(user).find(mailbox => mailbox.id === id || mailbox.mailboxId === id)
    if (!mailbox) throw gone()
    const grant = mailbox.grants.find(({ granteeUserUuid }) => granteeUserUuid === user.uuid)
    if (permission === 'send' && grant?.permission === 'read') throw new Refusal(403, 'Access Denied.')
    return mailbox
  }

  serve(web: WebServer): void {
    web.on('GET /api/email_accounts', exchange => {
      exchange.query.set('itemsPerPage', '1000')
      this.mailboxes.forEach(importSome)
      return paged(
        exchange,
        this.of(exchange.user).map(mailbox => record(mailbox, exchange.user)),
      )
    })
    web.on('POST /api/email_accounts', ({ user, body }) => {
      const { emailAddress, displayName, password: _, ...servers } = checkedServers(body)
      if (this.mailboxes.some(mailbox => mailbox.emailAddress === emailAddress)) {
        throw invalid('emailAddress', 'This mailbox is already connected.')
      }
      const connected = { emailAddress, displayName: displayName || null, ...servers }
      return record(this.connect(user.uuid, { ...connected, createdAt: new Date().toISOString() }), user)
    })
    web.on('POST /api/email_accounts/test_connection', ({ body }) => {
      checkedServers(body)
      return { success: true }
    })
    web.on('GET /api/email_accounts/:id', ({ user, params }) => record(this.take(user, params.id), user))
    web.on('DELETE /api/email_accounts/:id', exchange => {
      this.mailboxes.splice(this.mailboxes.indexOf(this.#own(exchange)), 1)
    })
    web.on('POST /api/email_accounts/:id/sync', ({ user, params }) => {
      this.take(user, params.id).lastSyncedAt = new Date().toISOString()
    })
    this.#serveGrants(web)
  }

  #serveGrants(web: WebServer): void {
    web.on('GET /api/email_accounts/:id/grants', exchange => ({ items: this.#own(exchange).grants }))
    web.on('PUT /api/email_accounts/:id/grants', exchange => {
      requireAdministrator(exchange.user)
      return { items: this.#grant(this.#own(exchange), exchange.body.grants, exchange.user.uuid) }
    })
    web.on('DELETE /api/email_accounts/:id/grants/:user', exchange => {
      requireAdministrator(exchange.user)
      const mailbox = this.#own(exchange)
      const left = mailbox.grants.filter(({ granteeUserUuid }) => granteeUserUuid !== exchange.params.user)
      return { items: this.#grant(mailbox, left.map(toWanted), exchange.user.uuid) }
    })
    web.on('GET /api/email_accounts/:id/grants/audit-log', exchange => ({ items: this.#own(exchange).audit }))

    const issued = ({ uuid }: Member) =>
      this.mailboxes
        .filter(({ owner }) => owner === uuid)
        .flatMap(({ id, grants }) => grants.map(grant => ({ ...grant, accountId: id })))
    web.on('GET /api/email_mailbox_grants', ({ user }) => ({ items: issued(user) }))
    web.on('PUT /api/email_mailbox_grants/by-user/:user', ({ user, params, body }) => {
      requireAdministrator(user)
      const userUuid = params.user!
      for (const mailbox of this.mailboxes.filter(({ owner }) => owner === user.uuid)) {
        const others = mailbox.grants.filter(({ granteeUserUuid }) => granteeUserUuid !== userUuid)
        const wanted = body.grants.find(({ accountId }: Body) => accountId === mailbox.id)
        const added = wanted ? [{ userUuid, permission: wanted.permission }] : []
        this.#grant(mailbox, [...others.map(toWanted), ...added], user.uuid)
      }
      return { items: issued(user).filter(({ granteeUserUuid }) => granteeUserUuid === userUuid) }
    })
  }

  /** Replaces the grants of a mailbox and writes down what that changed. */
  #grant(mailbox: Mailbox, wanted: Wanted[], actor: string): EmailMailboxGrant[] {
    const now = new Date().toISOString()
    const note = (
      action: MailboxGrantAuditEntry['action'],
      granteeUserUuid: string,
      fromPermission: MailboxPermission | null,
      toPermission: MailboxPermission | null,
    ) =>
      mailbox.audit.unshift({
        ...{ id: crypto.randomUUID(), action, actorUserUuid: actor, granteeUserUuid, createdAt: now },
        payload: { fromPermission, toPermission },
      })

    const before = new Map(mailbox.grants.map(grant => [grant.granteeUserUuid, grant]))
    mailbox.grants = wanted.map(({ userUuid, permission }) => {
      if (!this.#directory.members.some(({ uuid }) => uuid === userUuid)) {
        throw invalid('grants', 'This member does not exist.')
      }
      const grant = before.get(userUuid)
      before.delete(userUuid)
      if (grant?.permission === permission) return grant
      note(grant ? 'updated' : 'granted', userUuid, grant?.permission ?? null, permission)
      const granted = { granteeUserUuid: userUuid, permission, grantorUserUuid: actor, updatedAt: now }
      return { ...granted, createdAt: grant?.createdAt ?? now }
    })
    for (const { granteeUserUuid, permission } of before.values()) {
      note('revoked', granteeUserUuid, permission, null)
    }
    return mailbox.grants
  }

  #own({ user, params }: Exchange): Mailbox {
    const mailbox = this.take(user, params.id)
    if (mailbox.owner !== user.uuid) throw new Refusal(403, 'Access Denied.')
    return mailbox
  }
}

interface Wanted {
  userUuid: string
  permission: MailboxPermission
}

const toWanted = ({ granteeUserUuid, permission }: EmailMailboxGrant): Wanted => ({
  userUuid: granteeUserUuid,
  permission,
})

/** An import goes on whenever somebody looks. */
function importSome(mailbox: Mailbox): void {
  if (mailbox.syncStatus !== 'syncing') return
  mailbox.syncSyncedCount = Math.min(mailbox.syncSyncedCount! + 20, mailbox.syncTotalCount!)
  if (mailbox.syncSyncedCount === mailbox.syncTotalCount) mailbox.syncStatus = 'idle'
}

const gone = () => new Refusal(404, 'Email account not found.')

/** A mailbox as this member sees it. */
function record({ owner, grants, audit: _, tags: __, ...mailbox }: Mailbox, { uuid }: Member) {
  const linked = { '@id': `/api/email_accounts/${mailbox.id}`, ...mailbox }
  if (owner === uuid) return { ...linked, isShared: grants.length > 0, sharedWithCount: grants.length }
  const permission = grants.find(({ granteeUserUuid }) => granteeUserUuid === uuid)?.permission
  return { ...linked, accessKind: 'granted', isShared: true, permission }
}

function checkedServers(body: Body): Body {
  if (!body.emailAddress?.includes('@')) throw invalid('emailAddress', 'This value is not an email address.')
  if (!body.imapHost || !body.smtpHost) throw invalid('imapHost', 'This value should not be blank.')
  if (body.password === REFUSED_PASSWORD) {
    throw invalid('password', 'The mail server refused this address and password.')
  }
  return body
}

function requireAdministrator({ roles }: Member): void {
  if (!roles.includes('ROLE_ADMIN') && !roles.includes('ROLE_COMPANY_ADMIN')) {
    throw new Refusal(403, 'Access Denied.')
  }
}
