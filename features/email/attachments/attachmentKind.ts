import {
  File,
  FileArchive,
  FileAudio,
  FileImage,
  FileSpreadsheet,
  FileText,
  FileVideo,
  type LucideIcon,
} from 'lucide-react'
import { formatAttachmentSize } from '@/ui/media/files'

type EmailAttachmentKind = 'pdf' | 'image' | 'sheet' | 'archive' | 'audio' | 'video' | 'doc' | 'other'

/** The first that fits counts. */
const kinds: readonly [EmailAttachmentKind, mime: RegExp, extensions: string][] = [
  ['image', /^image\//, 'png jpg jpeg gif webp svg heic bmp'],
  ['pdf', /^application\/pdf$/, 'pdf'],
  ['audio', /^audio\//, 'mp3 wav m4a aac ogg flac'],
  ['video', /^video\//, 'mp4 mov avi mkv webm'],
  ['archive', /zip|compressed/, 'zip rar 7z tar gz bz2'],
  ['sheet', /spreadsheet|csv/, 'xls xlsx csv numbers ods'],
  ['doc', /word|^text\//, 'doc docx txt rtf md pages odt'],
]

export const kindLooks: Record<EmailAttachmentKind, { icon: LucideIcon; tint: string }> = {
  image: { icon: FileImage, tint: 'bg-chart-2/12 text-chart-2' },
  pdf: { icon: FileText, tint: 'bg-chart-1/12 text-chart-1' },
  audio: { icon: FileAudio, tint: 'bg-chart-5/12 text-chart-5' },
  video: { icon: FileVideo, tint: 'bg-chart-5/12 text-chart-5' },
  archive: { icon: FileArchive, tint: 'bg-chart-4/12 text-chart-4' },
  sheet: { icon: FileSpreadsheet, tint: 'bg-chart-3/12 text-chart-3' },
  doc: { icon: FileText, tint: 'bg-accent text-link' },
  other: { icon: File, tint: 'bg-foreground/6 text-muted-foreground' },
}

const extensionOf = (filename: string) => (filename.includes('.') ? filename.split('.').at(-1)! : '')

export function attachmentKind(filename: string, mime: string | null | undefined): EmailAttachmentKind {
  const type = mime?.toLowerCase() ?? ''
  const extension = extensionOf(filename).toLowerCase()
  const found = kinds.find(([, mimes, extensions]) => {
    return mimes.test(type) || (extension !== '' && extensions.split(' ').includes(extension))
  })
  return found?.[0] ?? 'other'
}

/** Such as "PDF · 1.8 MB". */
export function attachmentDetail(filename: string, size: number | null | undefined): string {
  const parts = [
    extensionOf(filename).toUpperCase().slice(0, 5),
    size == null ? '' : formatAttachmentSize(size),
  ]
  return parts.filter(Boolean).join(' · ') || 'File'
}
