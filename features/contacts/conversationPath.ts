import { pickLine, resolveContactLine } from '@/features/sms/lineChoice'
import { toApiPeerNumber } from '@/features/sms/phoneNumberText'
import { usePhoneStore } from '@/features/sms/phoneStore'
import type { Contact } from './contactRecords'

/** Where the conversation with a number is. Nothing when the user was asked for a line and chose none. */
export async function conversationPath(phone: string, contact: Contact): Promise<string | null> {
  const line = await resolveContactLine(contact, pickLine)
  if (!line && usePhoneStore.getState().phoneNumbers.length > 1) return null
  return `/inbox?${new URLSearchParams({ phone, ...(line && { owner: toApiPeerNumber(line.number) }) })}`
}
