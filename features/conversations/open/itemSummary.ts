import { type LucideIcon, MessageSquare, Phone, PhoneMissed, Voicemail } from 'lucide-react'
import { excerpt } from '@/core/text/excerpt'
import type { ConversationItem } from '@/features/history/historyRecords'

interface ItemSummary {
  Icon: LucideIcon
  text: string
  isMissed?: boolean
}

/** An item in one line. */
export function pinnedItemSummary(item: ConversationItem): ItemSummary {
  if (item.type === 'sms') return { Icon: MessageSquare, text: excerpt(item.message || 'Message') }
  if (item.recordingType === 'voicemail') return { Icon: Voicemail, text: 'Voicemail' }
  if (item.missed) return { Icon: PhoneMissed, text: 'Missed call', isMissed: true }
  return { Icon: Phone, text: item.direction === 'outbound' ? 'Outgoing call' : 'Incoming call' }
}
