import type { ChatNotice, SmsNotice } from '@/core/desktop/desktopNotices'
import { failureText } from '@/core/services/failureText'
import { useAuthStore } from '@/core/session/session'
import { chatApi, roomIri } from '@/features/chat/chatClient'
import { usePhoneStore } from '@/features/lines/ownLinesStore'
import { sendSmsViaProvider } from '@/features/texts/sendSms'

/** Answers a message from its card. Never fails: the result is the reason for the user, or null when it went out. */
export async function sendReply(notice: SmsNotice | ChatNotice, text: string): Promise<string | null> {
  // The main window renews the session and knows the own lines: what it kept last counts.
  await Promise.all([useAuthStore.persist.rehydrate(), usePhoneStore.persist.rehydrate()])

  if (notice.type === 'sms') {
    const result = await sendSmsViaProvider(notice.to, notice.from, text)
    return result.success ? null : result.error
  }
  try {
    await chatApi.sendMessage({ message: toHtml(text), roomId: roomIri(notice.roomId) })
    return null
  } catch (error) {
    return failureText(error, 'Failed to send message')
  }
}

/** The chat keeps HTML: what looks like a tag in the typed text has to arrive as typed. */
function toHtml(text: string): string {
  return text.replace(/&/g, '&amp;').replace(/</g, '&lt;').replace(/>/g, '&gt;')
}
