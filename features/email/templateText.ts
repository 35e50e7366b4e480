import { escapeHtml } from '@/core/text/escapeHtml'
import { unwrapAdaptiveEmailHtml, wrapAdaptiveEmailHtml } from './adaptiveMail'

/** What stands for each parameter, by its key. */
type ParameterValues = Readonly<Record<string, string>>

const keySyntax = '[a-zA-Z_][a-zA-Z0-9_]*'
const placeholder = new RegExp(`\\{\\{\\s*(${keySyntax})\\s*\\}\\}`, 'g')
const wholeKey = new RegExp(`^${keySyntax}$`)

export function isValidTemplateParameterKey(key: string): boolean {
  return wholeKey.test(key)
}

export function parameterKeyFromLabel(label: string): string {
  const key = label
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^_|_$/g, '')
  return /^\d/.test(key) ? `p_${key}` : key || 'param'
}

/** Puts the values in place of {{key}}; placeholders without a value stay. */
export function fillTemplatePlaceholders(text: string, values: ParameterValues): string {
  return fill(text, values, value => value)
}

function fill(text: string, values: ParameterValues, write: (value: string) => string): string {
  return text.replace(placeholder, (written, key) => {
    const value = Object.hasOwn(values, key) ? values[key]?.trim() : undefined
    return value ? write(value) : written
  })
}

interface ComposedMail {
  /** Of the template: then the typed text does not show. */
  bodyHtml?: string
  bodyText?: string
  signatureHtml?: string
  values?: ParameterValues
}

/** The mail as it will look, for a frame that may run nothing. */
export function buildComposePreviewHtml(mail: ComposedMail): string {
  const { bodyHtml = '', bodyText = '', signatureHtml = '', values = {} } = mail
  const content = bodyHtml.trim() ? unwrapAdaptiveEmailHtml(bodyHtml) : toParagraphs(bodyText.trim())
  const signature = signatureHtml.trim() && unwrapAdaptiveEmailHtml(signatureHtml)
  return wrapAdaptiveEmailHtml(
    fill(content, values, escapeHtml) +
      (signature &&
        `<div style="margin-top:24px;padding-top:16px;border-top:1px solid #e5e7eb;">${signature}</div>`),
  )
}

const toParagraphs = (text: string) =>
  text
    .split(/\n{2,}/)
    .map(paragraph => `<p>${escapeHtml(paragraph).replaceAll('\n', '<br>')}</p>`)
    .join('')
