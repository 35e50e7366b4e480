import {
  FileArchive,
  FileAudio,
  FileCode,
  File as FileGlyph,
  FileImage,
  FileSpreadsheet,
  FileText,
  FileVideo,
  type LucideIcon,
  Presentation,
} from 'lucide-react'
import type { ChatMessage, MessageAttachment, RoomAttachment } from './chatRecords'
import { sharedFactsOf, sharedTitles } from './sharedItem'

type AttachmentKind = 'image' | 'video' | 'audio' | 'pdf' | 'docx' | 'file'
type FileCategory =
  'pdf' | 'sheet' | 'doc' | 'slides' | 'archive' | 'code' | 'image' | 'video' | 'audio' | 'other'

const words = (text: string) => text.split(' ')

// The first kind that lists an extension wins: webm counts as sound here.
const kinds: readonly (readonly [AttachmentKind, readonly string[]])[] = [
  ['audio', words('mp3 wav ogg aac flac m4a wma webm')],
  ['video', words('mp4 webm ogv mov avi mkv m4v')],
  ['image', words('jpg jpeg png gif webp svg bmp ico avif')],
  ['pdf', ['pdf']],
  ['docx', ['docx', 'doc']],
]

const categories: Record<Exclude<FileCategory, 'other'>, readonly string[]> = {
  pdf: ['pdf'],
  sheet: words('xls xlsx xlsm csv ods numbers'),
  doc: words('doc docx rtf odt pages txt md'),
  slides: words('ppt pptx odp key'),
  archive: words('zip rar 7z tar gz tgz'),
  code: words('json xml html htm js ts css sql yml yaml'),
  image: words('jpg jpeg png gif webp svg bmp heic heif tif tiff'),
  video: words('mp4 mov avi mkv m4v webm'),
  audio: words('mp3 wav ogg m4a aac flac'),
}

export const FILE_CATEGORY_STYLE: Record<FileCategory, { icon: LucideIcon; color: string; emoji: string }> = {
  pdf: { icon: FileText, color: 'text-destructive', emoji: '📄' },
  sheet: { icon: FileSpreadsheet, color: 'text-chart-3', emoji: '📊' },
  doc: { icon: FileText, color: 'text-link', emoji: '📝' },
  slides: { icon: Presentation, color: 'text-chart-7', emoji: '📽' },
  archive: { icon: FileArchive, color: 'text-chart-4', emoji: '🗜' },
  code: { icon: FileCode, color: 'text-chart-5', emoji: '📄' },
  image: { icon: FileImage, color: 'text-chart-1', emoji: '🖼' },
  video: { icon: FileVideo, color: 'text-chart-6', emoji: '🎥' },
  audio: { icon: FileAudio, color: 'text-chart-5', emoji: '🎤' },
  other: { icon: FileGlyph, color: 'text-muted-foreground', emoji: '📄' },
}

const extensionOf = (name: string | null | undefined) => (name ?? '').toLowerCase().split('.').at(-1)!

export function getAttachmentKind(name: string | null | undefined): AttachmentKind {
  const extension = extensionOf(name)
  return kinds.find(([, extensions]) => extensions.includes(extension))?.[0] ?? 'file'
}

export function fileCategory(name: string | null | undefined): FileCategory {
  const extension = extensionOf(name)
  const known = Object.keys(categories) as (keyof typeof categories)[]
  return known.find(category => categories[category].includes(extension)) ?? 'other'
}

/** One line for a message without text; null when there is nothing to say. */
export function messagePreviewLabel(
  message: Pick<ChatMessage, 'type' | 'extra' | 'attachments' | 'gif'>,
): string | null {
  const shared = message.extra?.ConversationItem
  if (message.type === 'ConversationItem' && shared && typeof shared === 'object') {
    const { look } = sharedFactsOf(shared)
    return `${look === 'sms' ? '💬' : '📞'} ${sharedTitles[look]}`
  }
  const files = message.attachments ?? []
  if (files.length === 0) return message.gif?.gifUrl ? 'GIF' : null

  const kindsOfFiles = files.map(file => getAttachmentKind(file.name))
  const document = files.find((_, index) => !['image', 'video', 'audio'].includes(kindsOfFiles[index]!))
  const count = files.length
  if (document) {
    const { emoji } = FILE_CATEGORY_STYLE[fileCategory(document.name)]
    return `${emoji} ${document.name}${count > 1 ? ` +${count - 1}` : ''}`
  }
  if (kindsOfFiles.every(kind => kind === 'image')) return count === 1 ? '🖼 Photo' : `🖼 ${count} photos`
  if (kindsOfFiles.includes('video')) return count === 1 ? '🎥 Video' : `🎥 ${count} media`
  return '🎤 Audio'
}

export interface GalleryItem {
  url: string
  thumbnailUrl?: string | null
  name: string
  caption?: string | null
  kind: AttachmentKind
  senderName?: string
  sentAt?: string
}

type SentFile = Pick<MessageAttachment, 'url' | 'name' | 'thumbnailUrl' | 'captions'>

function toGalleryItem(file: SentFile, sent: { senderName?: string; sentAt?: string }): GalleryItem {
  const { url, thumbnailUrl, name, captions } = file
  return { url, thumbnailUrl, name, caption: captions, kind: getAttachmentKind(name), ...sent }
}

const rank = { image: 0, video: 1, audio: 2, pdf: 3, docx: 3, file: 3 }

/** Pictures first, then films, sound and the rest, each in the order in which they were sent. */
export function buildAttachmentGroup(
  files: readonly SentFile[] | null | undefined,
  sent: { senderName?: string; sentAt?: string },
): GalleryItem[] {
  return (files ?? []).map(file => toGalleryItem(file, sent)).sort((a, b) => rank[a.kind] - rank[b.kind])
}

export interface AttachmentGroup {
  messageId: string
  sentAt: string
  items: GalleryItem[]
}

/** Puts together what came with one message. */
export function groupRoomAttachments(files: readonly RoomAttachment[]): AttachmentGroup[] {
  const runs: RoomAttachment[][] = []
  for (const file of files) {
    const run = runs.at(-1)
    if (run?.[0]?.messageId === file.messageId) run.push(file)
    else runs.push([file])
  }
  return runs.map(run => {
    const { messageId, createdAt } = run[0]!
    return { messageId, sentAt: createdAt, items: buildAttachmentGroup(run, { sentAt: createdAt }) }
  })
}

export function splitRoomAttachmentsByType(files: readonly RoomAttachment[]) {
  const items = files.map(file => toGalleryItem(file, { sentAt: file.createdAt }))
  const isMedia = ({ kind }: GalleryItem) => kind === 'image' || kind === 'video'
  return {
    media: items.filter(isMedia),
    audio: items.filter(item => item.kind === 'audio'),
    files: items.filter(item => !isMedia(item) && item.kind !== 'audio'),
  }
}

export function imageGridColumns(count: number): 2 | 3 {
  return count === 2 || count === 4 ? 2 : 3
}
