import type { OAuthProvider } from '../../../features/email/emailRecords.ts'
import type { Member } from '../directory.ts'
import { notFound, type WebServer } from '../webServer.ts'
import type { Mailbox, Mailboxes } from './mailboxes.ts'

interface SignIn {
  user: Member
  provider: OAuthProvider
  /** Where the browser goes in the end. */
  returnTo: string
}

const names = { google: 'Google', microsoft: 'Microsoft' }

/** The providers' side of connecting a mailbox: a page in the browser where one agrees or refuses. */
export function serveSignIns(web: WebServer, boxes: Mailboxes): void {
  const signIns = new Map<string, SignIn>()
  web.on('POST /api/email_accounts/oauth/:provider/authorize', ({ user, params, body }) => {
    const id = crypto.randomUUID()
    const provider = params.provider as OAuthProvider
    signIns.set(id, { user, provider, returnTo: body.redirectUriAfter })
    return { authorizationUrl: `${web.url}/sign-in/${id}` }
  })
  web.onOpen('GET /sign-in/:id', ({ params, path }) => {
    const signIn = signIns.get(params.id ?? '')
    if (!signIn) throw notFound()
    return page(`<h1>${names[signIn.provider]}</h1>
      <p>Marnu would like to read and send the mail of ${signIn.user.firstName}.</p>
      <p><a href="${path}/agree">Agree</a> &nbsp; <a href="${path}/refuse">Refuse</a></p>`)
  })
  web.onOpen('GET /sign-in/:id/:answer', ({ params }) => {
    const signIn = signIns.get(params.id ?? '')
    if (!signIn) throw notFound()
    signIns.delete(params.id ?? '')
    const result: Record<string, string> =
      params.answer === 'agree'
        ? { connected: '1', accountId: connect(boxes, signIn).id }
        : { connected: '0', error: `${names[signIn.provider]}: the access was refused.` }
    const next = `${signIn.returnTo}?${new URLSearchParams(result)}`
    return page(`<meta http-equiv="refresh" content="0; url=${next.replaceAll('&', '&amp;')}">`)
  })
}

/** A mailbox whose access has run out gets it back; else there is a new one. */
function connect(boxes: Mailboxes, { user, provider }: SignIn): Mailbox {
  const broken = boxes.mailboxes.find(
    mailbox => mailbox.owner === user.uuid && mailbox.provider === provider && mailbox.status === 'error',
  )
  if (broken) return Object.assign(broken, { status: 'active', lastError: null })
  const name = `${user.firstName}.${boxes.mailboxes.length}`.toLowerCase()
  return boxes.connect(user.uuid, { emailAddress: `${name}@${provider}.example.net`, provider })
}

const page = (html: string) =>
  new Blob([`<!doctype html><meta charset="utf-8"><title>Sign-in</title>${html}`], { type: 'text/html' })
