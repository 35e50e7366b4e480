import { bridge } from '@/core/desktop/bridge'
import type { NewNotice, SmsNotice } from '@/core/desktop/desktopNotices'
import { playNotificationSound } from '@/core/sound/notificationSounds'
import { type ConversationItem, conversationIdOf } from '@/features/history/historyRecords'
import { onNewItem } from '@/features/history/readHistory'
import { mediaPreviewLabel } from '@/features/texts/mmsRules'

function toNotice(item: ConversationItem): NewNotice<SmsNotice> {
  return {
    id: item.id,
    conversationId: conversationIdOf(item) ?? undefined,
    from: item.peerNumber,
    to: item.ownerNumber,
    message: item.message || (item.media ? mediaPreviewLabel(item.media) : ''),
    createdAt: item.createdAt,
  }
}

/** Sound and desktop notice for each text message that comes in. */
export function announceTexts(): () => void {
  return onNewItem(item => {
    if (item.type !== 'sms' || item.direction !== 'inbound') return
    playNotificationSound('sms')
    bridge?.send('incoming-sms', toNotice(item))
  })
}
