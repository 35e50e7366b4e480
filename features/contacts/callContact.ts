import { placeCall } from '@/features/softphone/placeCall'
import { pickLine, type Reachable, resolveContactLine } from './lineChoice'

/** Calls a contact from the given own number, else from the line that fits. */
export async function callContact(contact: Reachable & { phone: string }, ownNumber?: string): Promise<void> {
  const from = ownNumber ?? (await resolveContactLine(contact, pickLine))?.number
  if (from) await placeCall(contact.phone, from)
}
