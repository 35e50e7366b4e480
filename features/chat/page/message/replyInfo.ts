import { iriId } from '@/core/services/jsonLd'
import { useUsersStore } from '@/features/directory/usersStore'
import { getAttachmentKind } from '../../attachments'
import type { ChatGif, ChatMessage, MessageAttachment } from '../../chatRecords'
import { messageText } from '../../mentions'

/** What a reply shows of the message that it answers. */
export interface ReplyInfo {
  /** Empty when nobody knows. */
  author: string
  preview: string
  attachment?: MessageAttachment
}

/** The service keeps so much of a quoted GIF's title. */
const GIF_TITLE_LENGTH = 35
const GIF_PREVIEW = 'GIF: '

/** The quoted message, when it is among the loaded ones. */
export function quotedMessage(message: ChatMessage, loaded: readonly ChatMessage[]): ChatMessage | undefined {
  const { replyTo, replyToPreview, replyToUserId } = message
  if (replyTo && typeof replyTo === 'object') return replyTo
  const id = iriId(replyTo)
  const quoted = id ? loaded.find(other => other.id === id) : undefined
  if (quoted || !replyToUserId || !replyToPreview?.startsWith(GIF_PREVIEW)) return quoted
  // A GIF that was sent again stands for one that is not loaded.
  const title = replyToPreview.slice(GIF_PREVIEW.length)
  return loaded.findLast(
    other =>
      other.gif &&
      other.userId === replyToUserId &&
      other.createdAt <= message.createdAt &&
      (other.gif.title || 'Sent a GIF').slice(0, GIF_TITLE_LENGTH) === title,
  )
}

/** Nothing for a message that answers none. */
export function getReplyInfo(message: ChatMessage, quoted: ChatMessage | undefined): ReplyInfo | undefined {
  if (quoted && isAnswered(message, quoted)) return quoteOf(quoted, message.replyToAttachments)
  const { replyToPreview, replyToUserId, replyToAttachments } = message
  const attachment =
    mainAttachment(replyToAttachments) ?? (quoted?.gif ? gifAttachment(quoted.gif) : undefined)
  if (!replyToPreview && !attachment) return
  const text = textOf(replyToPreview)
  return {
    author: replyToUserId ? useUsersStore.getState().getUserDisplayName(replyToUserId) : '',
    preview: text && text !== 'Attachment or Media' ? text : attachmentsLabel(replyToAttachments) || 'Reply',
    attachment,
  }
}

const isAnswered = ({ replyTo }: ChatMessage, quoted: ChatMessage) =>
  typeof replyTo === 'object' || iriId(replyTo) === quoted.id

/** What stands for a message in one line. */
export function quoteOf(message: ChatMessage, sentAlong?: readonly MessageAttachment[]): ReplyInfo {
  const { userId, message: html, attachments, gif } = message
  return {
    author: useUsersStore.getState().getUserDisplayName(userId),
    preview: textOf(html) || attachmentsLabel(attachments) || (gif ? 'GIF' : 'Message'),
    attachment:
      mainAttachment(attachments) ?? mainAttachment(sentAlong) ?? (gif ? gifAttachment(gif) : undefined),
  }
}

const textOf = (html: string | null | undefined) => messageText(html, useUsersStore.getState().usersByUuid)

function attachmentsLabel(files: readonly MessageAttachment[] = []): string {
  return files.length > 1 ? `${files.length} attachments` : (files[0]?.name ?? '')
}

function mainAttachment(files: readonly MessageAttachment[] = []): MessageAttachment | undefined {
  return files.find(({ name }) => ['image', 'video'].includes(getAttachmentKind(name))) ?? files[0]
}

function gifAttachment({ gifUrl, previewUrl, stillUrl, title }: ChatGif): MessageAttachment {
  return {
    url: gifUrl ?? previewUrl ?? '',
    name: `${title || 'GIF'}.gif`,
    type: 'provider-gif',
    thumbnailUrl: previewUrl ?? stillUrl,
  }
}

/** Every name has its colour, the same in all rooms. */
export function nameColor(name: string): string {
  let hash = 0
  for (let i = 0; i < name.length; i++) hash = (Math.imul(hash, 31) + name.charCodeAt(i)) | 0
  return name ? `var(--color-chart-${(Math.abs(hash) % 7) + 1})` : 'var(--color-link)'
}
