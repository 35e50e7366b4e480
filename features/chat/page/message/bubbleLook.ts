import { htmlToPlainText } from '@/core/text/text'
import { getAttachmentKind } from '../../attachments'
import type { ChatMessage } from '../../chatRecords'

export function bubbleLookOf(message: ChatMessage) {
  const files = message.attachments ?? []
  const isCard = isSharedItem(message)
  const hasText = !isCard && htmlToPlainText(message.message) !== ''
  const hasGif = Boolean(message.gif?.gifUrl)
  const hasMedia = hasGif || files.length > 0
  const isGifOnly = hasGif && files.length === 0
  const isVisual = hasMedia && files.every(({ name }) => ['image', 'video'].includes(getAttachmentKind(name)))
  const isCaptioned = files.some(({ captions }) => captions?.trim())
  return {
    hasText,
    hasMedia,
    isCard,
    /** No colour, no tail, the time over the picture. */
    isMediaOnly: isVisual && !isCaptioned && !isCard && !hasText,
    isGifOnly,
    /** A thin ring around what brings colours of its own. */
    isFramed: (hasMedia && !isGifOnly) || isCard,
  }
}

export function isSharedItem({ type, extra }: ChatMessage): boolean {
  return type === 'ConversationItem' && Boolean(extra?.ConversationItem)
}
