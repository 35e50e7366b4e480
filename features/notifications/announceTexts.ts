import { bridge } from '@/core/desktop/bridge'
import type { NewNotice, SmsNotice } from '@/core/desktop/desktopNotices'
import { historySocket } from '@/core/services/sockets'
import { playNotificationSound } from '@/core/sound/notificationSounds'
import { undoAll } from '@/core/undoAll'
import { type ConversationItem, conversationIdOf } from '@/features/history/historyRecords'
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
  const announce = ({ item }: { item: ConversationItem }) => {
    if (item.type !== 'sms' || item.direction !== 'inbound') return
    playNotificationSound('sms')
    bridge?.send('incoming-sms', toNotice(item))
  }
  return undoAll([historySocket.on('newSms', announce), historySocket.on('newCall', announce)])
}
