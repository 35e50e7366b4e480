import type { EmailSignature, EmailTemplate } from '../../../features/email/emailRecords.ts'
import type { Directory, Member } from '../directory.ts'
import { type Body, type Exchange, invalid, notFound, Refusal, type WebServer } from '../webServer.ts'

type Kept = EmailTemplate | EmailSignature

const column = (html: string) => `<html><body><div data-marnu-email-body>${html}</div></body></html>`

/** Reusable mails and signatures: everybody's own ones, and the company's. */
export class MailTexts {
  readonly templates: EmailTemplate[]
  readonly signatures: EmailSignature[]

  constructor(directory: Directory) {
    const [administrator, colleague] = [directory.member(1).uuid, directory.member(2).uuid]
    const client = { key: 'client_name', label: 'Client name', required: true, defaultValue: '' }
    const week = { key: 'week', label: 'Delivery week', required: true, defaultValue: 'next week' }
    const template = (name: string, subject: string, body: string, ownerUserUuid = administrator) => ({
      ...{ id: crypto.randomUUID(), name, subject, ownerUserUuid, bodyHtml: column(body) },
    })
    this.templates = [
      {
        ...template(
          'Delivery update',
          'Your delivery, {{client_name}}',
          '<p>Dear {{client_name}},</p><p>your order reaches you {{week}}.</p><p>Larkfield Supply</p>',
        ),
        parameters: [client, week],
        scope: 'company',
      },
      {
        ...template('Thank you', 'Thank you for calling', '<p>It was a pleasure to talk to you.</p>'),
        parameters: [],
        scope: 'personal',
      },
      {
        ...template('Quote', 'Our quote', '<p>Our quote is attached.</p>', colleague),
        parameters: [],
        scope: 'personal',
      },
    ]
    this.signatures = [
      {
        ...{ id: crypto.randomUUID(), name: 'Larkfield Supply', ownerUserUuid: administrator },
        bodyHtml: column('<p><b>Larkfield Supply</b><br>480 Alder Quay, San Francisco</p>'),
        scope: 'company',
      },
      {
        ...{ id: crypto.randomUUID(), name: 'Dana', ownerUserUuid: administrator },
        bodyHtml: column('<p>Dana Whitfield<br>+1 (415) 555-0100</p>'),
        scope: 'personal',
      },
    ]
  }

  serve(web: WebServer): void {
    serveTexts(web, 'email-templates', this.templates, ({ subject = '', parameters = [] }) => ({
      subject,
      parameters,
    }))
    serveTexts(web, 'email-signatures', this.signatures, () => ({}))
  }
}

function serveTexts<T extends Kept>(
  web: WebServer,
  collection: string,
  texts: T[],
  fieldsOf: (body: Body) => object,
): void {
  const seenBy = ({ uuid }: Member) =>
    texts.filter(({ scope, ownerUserUuid }) => scope === 'company' || ownerUserUuid === uuid)
  const find = ({ user, params }: Exchange) => {
    const text = seenBy(user).find(({ id }) => id === params.id)
    if (!text) throw notFound()
    return text
  }
  const own = (exchange: Exchange) => {
    const text = find(exchange)
    if (text.scope === 'company') requireAdministrator(exchange.user)
    return text
  }
  const checked = ({ user, body }: Exchange, self?: T) => {
    const name = body.name?.trim()
    if (!name) throw invalid('name', 'This value should not be blank.')
    if (seenBy(user).some(text => text !== self && text.name === name)) {
      throw invalid('name', 'This name is already used.')
    }
    return { name, bodyHtml: body.bodyHtml ?? '', ...fieldsOf(body) }
  }

  web.on(`GET /api/${collection}`, ({ user }) => ({ items: seenBy(user) }))
  web.on(`POST /api/${collection}`, exchange => {
    const { user, body } = exchange
    if (body.scope === 'company') requireAdministrator(user)
    const kept = { id: crypto.randomUUID(), scope: body.scope ?? 'personal', ownerUserUuid: user.uuid }
    const text = { ...kept, ...checked(exchange) } as unknown as T
    texts.unshift(text)
    return text
  })
  web.on(`GET /api/${collection}/:id`, find)
  web.on(`PATCH /api/${collection}/:id`, exchange => {
    const text = own(exchange)
    return Object.assign(text, checked(exchange, text))
  })
  web.on(`DELETE /api/${collection}/:id`, exchange => {
    texts.splice(texts.indexOf(own(exchange)), 1)
  })
}

function requireAdministrator({ roles }: Member): void {
  if (!roles.includes('ROLE_ADMIN') && !roles.includes('ROLE_COMPANY_ADMIN')) {
    throw new Refusal(403, 'Only administrators change what belongs to the company.')
  }
}
