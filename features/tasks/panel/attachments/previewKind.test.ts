import { expect, it } from 'vitest'
import { attachmentPreviewKind } from './previewKind'

const MB = 1024 * 1024

it.each([
  ['photo.png', 'image/png', 1, 'image'],
  ['photo.tiff', 'image/tiff', 1, 'none'],
  ['photo.png', 'image/png', 101 * MB, 'none'],
  ['report.PDF', 'application/octet-stream', 1, 'pdf'],
  ['letter.docx', '', 1, 'docx'],
  ['data', 'application/json', MB, 'text'],
  ['data.json', 'application/json', 3 * MB, 'none'],
  ['song.ogg', 'application/ogg', 1, 'audio'],
  ['visit.ogg', 'video/ogg', 1, 'video'],
  ['visit.mov', '', 200 * MB, 'video'],
  ['drawings.zip', 'application/zip', 1, 'none'],
])('shows %s (%s, %i bytes) as %s', (name, type, size, kind) => {
  expect(attachmentPreviewKind({ name, type, size })).toBe(kind)
})
