import type { MmsMedia } from '@/features/history/historyRecords'

const KIB = 1024
const MIB = 1024 * KIB

export const MMS_MAX_FILES = 10
export const MMS_MAX_TOTAL_BYTES = 10 * MIB

/** The largest file of each type that the carriers take; other types do not go at all. */
const FILE_LIMITS_BYTES: Record<string, number> = {
  'image/jpeg': 5 * MIB,
  'image/png': 5 * MIB,
  'image/gif': 600 * KIB,
  'image/bmp': 5 * MIB,
  'image/x-ms-bmp': 5 * MIB,
  'image/webp': 5 * MIB,
  'video/mp4': 5 * MIB,
  'video/3gpp': 5 * MIB,
  'audio/mpeg': 600 * KIB,
  'audio/mp3': 600 * KIB,
  'audio/amr': 600 * KIB,
  'audio/wav': 600 * KIB,
  'audio/x-wav': 600 * KIB,
  'audio/wave': 600 * KIB,
  'audio/ogg': 600 * KIB,
  'application/ogg': 600 * KIB,
  'application/pdf': 600 * KIB,
  'text/vcard': 600 * KIB,
  'text/x-vcard': 600 * KIB,
  'text/plain': 600 * KIB,
}

/** What file pickers offer. */
export const MMS_ALLOWED_MIME_TYPES: readonly string[] = Object.keys(FILE_LIMITS_BYTES)

export function mmsFileLimit(mimeType: string): number | null {
  return Object.hasOwn(FILE_LIMITS_BYTES, mimeType) ? FILE_LIMITS_BYTES[mimeType]! : null
}

/** What stands against one more file, null when nothing does. */
export function mmsFileRefusal(
  file: Pick<File, 'name' | 'type' | 'size'>,
  already: readonly { size: number }[],
): string | null {
  const limit = mmsFileLimit(file.type)
  if (limit === null) return `${file.name}: ${file.type || 'this file type'} can't be sent as MMS`
  if (file.size > limit) {
    return `${file.name} exceeds the ${formatMmsSize(limit)} MMS limit for this file type`
  }
  const total = already.reduce((sum, { size }) => sum + size, file.size)
  if (total > MMS_MAX_TOTAL_BYTES) {
    return `${file.name} would push the message over the ${formatMmsSize(MMS_MAX_TOTAL_BYTES)} MMS limit`
  }
  return null
}

export function formatMmsSize(bytes: number): string {
  if (bytes < KIB) return `${bytes} B`
  if (bytes < MIB) return `${Math.round(bytes / KIB)} KB`
  return `${(bytes / MIB).toFixed(1)} MB`
}

const TYPES_BY_EXTENSION: Record<string, string> = {
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  png: 'image/png',
  gif: 'image/gif',
  bmp: 'image/bmp',
  webp: 'image/webp',
  mp4: 'video/mp4',
  '3gp': 'video/3gpp',
  mp3: 'audio/mpeg',
  amr: 'audio/amr',
  wav: 'audio/wav',
  ogg: 'audio/ogg',
  pdf: 'application/pdf',
  vcf: 'text/vcard',
  txt: 'text/plain',
}

type TypedMedia = Pick<MmsMedia, 'url'> & { contentType?: string | null }

/** Carriers often say no more than "some bytes"; then the file's name tells. */
export function resolveMediaType({ url, contentType }: TypedMedia): string {
  if (contentType && contentType !== 'application/octet-stream') return contentType
  const path = URL.canParse(url) ? new URL(url).pathname : ''
  const extension = /\.([^./]+)$/.exec(path)?.[1]?.toLowerCase() ?? ''
  const known = Object.hasOwn(TYPES_BY_EXTENSION, extension) && TYPES_BY_EXTENSION[extension]
  return known || contentType || ''
}

export const isImageMedia = (type: string) => type.startsWith('image/')
export const isVideoMedia = (type: string) => type.startsWith('video/')
export const isAudioMedia = (type: string) => type.startsWith('audio/')

/** Stands for a message that has media and no text. */
export function mediaPreviewLabel(media: readonly TypedMedia[]): string {
  if (media.length > 1) return `${media.length} attachments`
  const type = media[0] ? resolveMediaType(media[0]) : ''
  if (isImageMedia(type)) return 'Photo'
  if (isVideoMedia(type)) return 'Video'
  if (isAudioMedia(type)) return 'Audio'
  return 'Attachment'
}
