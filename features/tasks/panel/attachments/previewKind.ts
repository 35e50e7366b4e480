import type { TaskAttachment } from '../../taskRecords'

const MB = 1024 * 1024
/** Larger films and sounds are played from their address, and nothing else is shown. */
export const MAX_FETCHED_SIZE = 100 * MB
const MAX_TEXT_SIZE = 2 * MB

const videoExtensions = ['mp4', 'm4v', 'webm', 'mov', 'ogv']
const audioExtensions = ['mp3', 'm4a', 'aac', 'wav', 'ogg', 'oga', 'opus', 'flac', 'weba']
const imageTypes = ['jpeg', 'png', 'gif', 'webp', 'avif', 'bmp', 'svg+xml'].map(type => `image/${type}`)
const textTypes = ['json', 'xml', 'x-yaml', 'yaml'].map(type => `application/${type}`)
const textExtensions = ['txt', 'md', 'csv', 'log', 'json', 'xml', 'yml', 'yaml', 'ini']
const wordType = 'application/vnd.openxmlformats-officedocument.wordprocessingml.document'

type PreviewKind = 'image' | 'pdf' | 'docx' | 'text' | 'video' | 'audio' | 'none'

/** How the viewer shows a file. */
export function attachmentPreviewKind(file: Pick<TaskAttachment, 'name' | 'type' | 'size'>): PreviewKind {
  const type = file.type.toLowerCase()
  const extension = /\.([^.]*)$/.exec(file.name)?.[1]?.toLowerCase() ?? ''
  if (type.startsWith('video/') || videoExtensions.includes(extension)) return 'video'
  if (type.startsWith('audio/') || audioExtensions.includes(extension)) return 'audio'
  if (file.size > MAX_FETCHED_SIZE) return 'none'
  if (imageTypes.includes(type)) return 'image'
  if (type === 'application/pdf' || extension === 'pdf') return 'pdf'
  if (type === wordType || extension === 'docx') return 'docx'
  const isText = type.startsWith('text/') || textTypes.includes(type) || textExtensions.includes(extension)
  return isText && file.size <= MAX_TEXT_SIZE ? 'text' : 'none'
}
