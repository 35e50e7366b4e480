import { type Exchange, invalid, type Refusal } from '../webServer.ts'
import type { MailTexts } from './texts.ts'

/** Mail to it is taken, and comes back later. */
export const UNREACHABLE_ADDRESS = 'nobody@example.com'

/** A mail as the program wants it sent: JSON, or a form when there are files. */
export function readWritten({ body, form }: Exchange, texts: MailTexts) {
  const text = (name: string): string | undefined => body[name] ?? form.get(name) ?? undefined
  const addresses = (name: string): string[] => body[name] ?? form.getAll(`${name}[]`)
  const values = body.templateParameters ?? JSON.parse(text('templateParameters') ?? '{}')
  const template = texts.templates.find(({ id }) => id === text('templateId'))
  const signature = texts.signatures.find(({ id }) => id === text('signatureId'))

  for (const name of ['to', 'cc', 'bcc']) {
    for (const address of addresses(name)) if (!isAddress(address)) throw notAnAddress(name, address)
  }
  const missing = template?.parameters.find(({ key, required }) => required && !values[key])
  if (missing) throw invalid('templateParameters', `"${missing.label}" is missing.`)

  const fill = (text: string) =>
    text.replace(/\{\{\s*(\w+)\s*\}\}/g, (written, key) => values[key] || written)
  const html = template && fill(template.bodyHtml) + (signature?.bodyHtml ?? '')
  const typed = text('bodyText') ?? ''
  return {
    accountId: text('accountId'),
    to: addresses('to'),
    cc: [...addresses('cc'), ...addresses('bcc')],
    subject: fill(text('subject') ?? template?.subject ?? ''),
    bodyText: html ? textOf(html) : `${typed}${signature ? `\n\n${textOf(signature.bodyHtml)}` : ''}`,
    bodyHtml: html ?? null,
    files: form.getAll('attachments[]').filter(part => part instanceof File),
  }
}

const isAddress = (text: string) => /^([^<]*<)?[^\s@<]+@[^\s@>]+\.[^\s@>]+>?$/.test(text)

function notAnAddress(field: string, address: string): Refusal {
  return invalid(field, `"${address}" is not a valid email address.`)
}

const textOf = (html: string) =>
  html
    .replace(/<\/p>|<br>/g, '\n')
    .replace(/<[^>]+>/g, '')
    .trim()

/** The bare address of "Name <address>". */
export const addressOf = (text: string): string => (/<([^>]+)>/.exec(text)?.[1] ?? text).toLowerCase()
