import { initialsOf } from '@/core/text/text'

const unquoted = (text: string) => text.replace(/^["']+|["']+$/g, '').trim()

/** Mail can come without a sender. */
type Sender = string | null | undefined

/** Reads "Name <address>", an address alone, or whatever stands there. */
export function parseEmailSender(sender: Sender): { name: string; email: string } {
  const text = sender ?? ''
  const named = /^(.+?)\s*<([^>]+)>$/s.exec(text)
  if (named) return { name: unquoted(named[1]!.trim()), email: named[2]!.trim() }
  const email = text.trim()
  return { name: text.includes('@') ? email.split('@')[0]! : unquoted(email), email }
}

export const senderName = (sender: Sender) => parseEmailSender(sender).name || sender || '—'

export function emailInitials(sender: Sender, fallbackAddress = ''): string {
  const { name, email } = parseEmailSender(sender)
  return initialsOf(name) || initialsOf((email || fallbackAddress).split('@')[0]) || '?'
}

/** An address has its colour, whatever name it comes with. */
export function emailColorSeed(sender: Sender): string {
  const { email } = parseEmailSender(sender)
  return (email.includes('@') ? email : (sender ?? '')).toLowerCase()
}
