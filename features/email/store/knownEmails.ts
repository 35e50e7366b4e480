import { appBus } from '@/core/appBus'

const MOST_KNOWN = 500

/** Mail that a list has shown, that was announced or sent: it raises no notice. Ids by mailbox and id, oldest first. */
const known = new Map<string, string>()

/** A mail announced without its mailbox is known by its own id. */
export function isKnownEmail(accountId: string, emailId: string): boolean {
  if (known.has(`${accountId}:${emailId}`) || known.has(`:${emailId}`)) return true
  return !accountId && known.values().some(id => id === emailId)
}

export function trackKnownEmailId(accountId: string, emailId: string): void {
  known.set(`${accountId}:${emailId}`, emailId)
  if (known.size > MOST_KNOWN) known.delete(known.keys().next().value!)
}

appBus.on('auth:logout', () => known.clear())
