import { appBus } from '@/core/appBus'

const MOST_KNOWN = 500

/** Mail that a list has shown, that was announced or sent: it raises no notice. Oldest first. */
const known = new Set<string>()

const keyOf = (accountId: string, emailId: string) => `${accountId}:${emailId}`

export function isKnownEmail(accountId: string, emailId: string): boolean {
  return known.has(keyOf(accountId, emailId))
}

export function trackKnownEmailId(accountId: string, emailId: string): void {
  known.add(keyOf(accountId, emailId))
  if (known.size > MOST_KNOWN) known.delete(known.values().next().value!)
}

appBus.on('auth:logout', () => known.clear())
