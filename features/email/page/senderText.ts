import { initialsOf } from '@/core/text/text'

const unquoted = (text: string) => text.replace(/^["']+|["']+$/g, '').trim()

/** Reads "Name <address>", an address alone, or whatever stands there. */
export function parseEmailSender(text: string): { name: string; email: string } {
  const named = /^(.+?)\s*<([^>]+)>$/s.exec(text)
  if (named) return { name: unquoted(named[1]!.trim()), email: named[2]!.trim() }
  const email = text.trim()
  return { name: text.includes('@') ? email.split('@')[0]! : unquoted(email), email }
}

export const senderName = (text: string) => parseEmailSender(text).name || text

export function emailInitials(text: string, fallbackAddress = ''): string {
  const { name, email } = parseEmailSender(text)
  return initialsOf(name) || initialsOf((email || fallbackAddress).split('@')[0]) || '?'
}

/** An address has its colour, whatever name it comes with. */
export function emailColorSeed(text: string): string {
  const { email } = parseEmailSender(text)
  return (email.includes('@') ? email : text).toLowerCase()
}
