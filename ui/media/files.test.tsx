import { expect, it } from 'vitest'
import { fileTypeLabel } from './files'

it.each([
  ['report.docx', '', 'DOCX'],
  ['photo.jpeg', 'image/png', 'JPEG'],
  ['archive.backup', 'application/zip', 'ZIP'],
  ['sheet', 'application/vnd.ms-excel', 'VND.M'],
  ['README', '', 'FILE'],
  ['ends.', 'text/plain', 'PLAIN'],
])('the file %s of type "%s" is a %s', (name, type, label) => {
  expect(fileTypeLabel({ name, type })).toBe(label)
})
