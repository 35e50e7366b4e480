import { digitsOf } from '@/core/text/phoneText'
import { historyApi } from '@/features/history/historyClient'
import type { Conversation } from '@/features/history/historyRecords'
import { phoneMatchKey, toApiPeerNumber } from '@/features/lines/phoneNumberText'

/** The conversations with any of the numbers, on one own line or on all, the latest first. */
export async function findConversations(
  numbers: readonly string[],
  line?: string | null,
): Promise<Conversation[]> {
  const written = numbers.flatMap(number => [digitsOf(number), toApiPeerNumber(number)])
  const keys = numbers.map(phoneMatchKey).filter(Boolean)
  const { items } = await historyApi.conversations({
    'search[peerNumber][]': [...new Set(written.filter(Boolean))],
    'order[updatedAt]': 'desc',
    ...(line && { 'search[ownerNumber]': line }),
  })
  return items.filter(({ peerNumber }) => keys.includes(phoneMatchKey(peerNumber)))
}
