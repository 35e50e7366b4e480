import { usePhoneStore } from '@/features/lines/ownLinesStore'
import { toApiPeerNumber } from '@/features/lines/phoneNumberText'
import { pickLine, type Reachable, resolveContactLine } from './lineChoice'

/** Where the conversation with a number is. Nothing when the user was asked for a line and chose none. */
export async function conversationPath(phone: string, contact: Reachable): Promise<string | null> {
  const line = await resolveContactLine(contact, pickLine)
  if (!line && usePhoneStore.getState().phoneNumbers.length > 1) return null
  return `/inbox?${new URLSearchParams({ phone, ...(line && { owner: toApiPeerNumber(line.number) }) })}`
}
