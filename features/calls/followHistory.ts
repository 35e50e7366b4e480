import { historySocket } from '@/core/sockets'
import type { ConversationItem, SmsStatusUpdate } from '@/features/sms/historyRecords'

import { useCallsStore } from './callsStore'
import { useSmsStore } from './smsStore'

/** Lets new calls and texts into the histories, which keep what passes their filters. */
export function followHistory(): () => void {
  const take = ({ item }: { item: ConversationItem }) => {
    useCallsStore.getState().addRealtimeCall(item)
    useCallsStore.getState().addRealtimeConversationItem(item)
    useSmsStore.getState().addRealtimeSms(item)
    useSmsStore.getState().addRealtimeConversationItem(item)
  }
  const stops = [
    historySocket.on('newCall', take),
    historySocket.on('newSms', take),
    historySocket.on<SmsStatusUpdate>('smsStatus', update => useSmsStore.getState().applySmsStatus(update)),
  ]
  return () => {
    for (const stop of stops) stop()
  }
}
