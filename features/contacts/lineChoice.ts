import { appBus } from '@/core/appBus'
import { type PhoneLine, usePhoneStore } from '@/features/lines/ownLinesStore'
import { phoneMatchKey } from '@/features/lines/phoneNumberText'
import { contactNumbers } from './contactNumbers'
import type { Contact } from './contactRecords'
import { findConversations } from './findConversations'

/**
 * From which own line to reach a contact: the one it belongs to, the one last used with it,
 * the one the user works with, and only then the user says it.
 */

export type Reachable = Partial<Pick<Contact, 'ownerNumber' | 'numberId' | 'phoneNumbers' | 'phone'>>
type PickLine = (lines: readonly PhoneLine[]) => Promise<PhoneLine | undefined>

declare global {
  interface WindowEventMap {
    'pick-contact-line': CustomEvent<{ lines: readonly PhoneLine[] }>
  }
}

export function contactOwnLine(
  { ownerNumber, numberId }: Reachable,
  lines: readonly PhoneLine[],
): PhoneLine | undefined {
  return (
    (ownerNumber &&
      (lines.find(({ number }) => number === ownerNumber) ?? fittingLine(ownerNumber, lines))) ||
    lines.find(({ id }) => id === numberId)
  )
}

/** The line to begin with in a screen where the user can still take another. */
export async function suggestContactLine(contact: Reachable): Promise<PhoneLine | undefined> {
  const { phoneNumbers: lines } = usePhoneStore.getState()
  return (
    contactOwnLine(contact, lines) ??
    (lines.length > 1 ? await lastUsedLine(contact, lines) : undefined) ??
    usePhoneStore.getState().getSelectedPhone() ??
    lines[0]
  )
}

/** The line to use now. Nothing when there is none, or when the user chose none. */
export async function resolveContactLine(
  contact: Reachable,
  picker: PickLine,
): Promise<PhoneLine | undefined> {
  const { phoneNumbers: lines } = usePhoneStore.getState()
  if (lines.length <= 1) return lines[0]
  return (
    contactOwnLine(contact, lines) ??
    (await lastUsedLine(contact, lines)) ??
    usePhoneStore.getState().getSelectedPhone() ??
    picker(lines)
  )
}

const REMEMBERED = 5 * 60_000

interface Lookup {
  time: number
  /** The own number of the latest conversation; null when there is none. */
  ownNumber: Promise<string | null>
}

/** By the contact's numbers. */
const lookups = new Map<string, Lookup>()

appBus.on('auth:logout', () => lookups.clear())

async function lastUsedLine(contact: Reachable, lines: readonly PhoneLine[]): Promise<PhoneLine | undefined> {
  const numbers = contactNumbers(contact)
  const key = [...new Set(numbers.map(phoneMatchKey).filter(Boolean))].sort().join()
  if (!key) return undefined
  let lookup = lookups.get(key)
  if (!lookup || Date.now() - lookup.time >= REMEMBERED) {
    lookup = { time: Date.now(), ownNumber: findOwnNumber(numbers, lines) }
    lookups.set(key, lookup)
  }
  try {
    const ownNumber = await lookup.ownNumber
    return ownNumber === null ? undefined : fittingLine(ownNumber, lines)
  } catch (error) {
    console.error('[contact-line] Failed to look up the latest conversation:', (error as Error).message)
    if (lookups.get(key) === lookup) lookups.delete(key)
    return undefined
  }
}

async function findOwnNumber(
  numbers: readonly string[],
  lines: readonly PhoneLine[],
): Promise<string | null> {
  const conversations = await findConversations(numbers)
  return conversations.find(({ ownerNumber }) => fittingLine(ownerNumber, lines))?.ownerNumber ?? null
}

function fittingLine(ownNumber: string, lines: readonly PhoneLine[]): PhoneLine | undefined {
  const key = phoneMatchKey(ownNumber)
  return lines.find(({ number }) => phoneMatchKey(number) === key)
}

let settlePending: ((line?: PhoneLine) => void) | undefined

/** Asks the user in a dialog, which stands once in the whole program. */
export function pickLine(lines: readonly PhoneLine[]): Promise<PhoneLine | undefined> {
  settlePickedLine()
  return new Promise(resolve => {
    settlePending = resolve
    window.dispatchEvent(new CustomEvent('pick-contact-line', { detail: { lines } }))
  })
}

/** The dialog's answer; nothing when it was closed. */
export function settlePickedLine(line?: PhoneLine): void {
  settlePending?.(line)
  settlePending = undefined
}
