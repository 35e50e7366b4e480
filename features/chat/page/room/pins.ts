import { counted } from '@/core/text/counted'
import { excerpt } from '@/core/text/excerpt'
import { useUsersStore } from '@/features/directory/usersStore'
import type { ChatMessage, PinnedMessage } from '../../chatRecords'
import { messageText } from '../../mentions'
import { type SharedRecord, sharedFactsOf, sharedTitles } from '../../sharedItem'
import { isSharedItem } from '../message/bubbleLook'

const timeOf = ({ createdAt, message }: PinnedMessage) => createdAt ?? message.createdAt ?? ''

/** The bar shows the pin set last first. */
export const newestFirst = (pins: readonly PinnedMessage[]) =>
  pins.toSorted((a, b) => timeOf(b).localeCompare(timeOf(a)))

/** A pinned message in one line. */
export function pinPreview(message: ChatMessage): string {
  if (isSharedItem(message)) return sharedPreview(message.extra!.ConversationItem!)
  const text = messageText(message.message, useUsersStore.getState().usersByUuid)
  if (text) return text
  const count = message.attachments?.length ?? 0
  if (count > 0) return counted(count, 'attachment')
  return message.gif ? 'GIF' : 'Message'
}

function sharedPreview(record: SharedRecord): string {
  const { type, look, text } = sharedFactsOf(record)
  if (type === 'sms' && text) return `SMS: ${excerpt(text)}`
  return type || record.recordingType ? sharedTitles[look] : 'Conversation item'
}
