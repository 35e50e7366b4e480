import { expect, it } from 'vitest'
import {
  formatMmsSize,
  MMS_ALLOWED_MIME_TYPES,
  mediaPreviewLabel,
  mmsFileRefusal,
  resolveMediaType,
} from './mmsRules'

const KIB = 1024

it.each([
  ['image/jpeg', 700, 0, null],
  ['image/gif', 700, 0, 'a exceeds the 600 KB MMS limit for this file type'],
  ['video/mp4', 5120, 5120, null],
  ['text/plain', 1, 10240, 'a would push the message over the 10.0 MB MMS limit'],
  ['application/zip', 1, 0, "a: application/zip can't be sent as MMS"],
  ['', 1, 0, "a: this file type can't be sent as MMS"],
  ['constructor', 1, 0, "a: constructor can't be sent as MMS"],
])('%s of %i KB beside %i KB', (type, kib, already, refusal) => {
  expect(mmsFileRefusal({ name: 'a', type, size: kib * KIB }, [{ size: already * KIB }])).toBe(refusal)
})

it.each([
  [1023, '1023 B'],
  [614_400, '600 KB'],
  [10_485_760, '10.0 MB'],
])('writes %i bytes as %s', (bytes, text) => expect(formatMmsSize(bytes)).toBe(text))

it.each([
  ['https://files.example/a.JPG?size=2', 'application/octet-stream', 'image/jpeg', 'Photo'],
  ['https://files.example/a.mp4', null, 'video/mp4', 'Video'],
  ['https://files.example/a', 'audio/amr', 'audio/amr', 'Audio'],
  ['https://files.example/a.xyz', 'application/octet-stream', 'application/octet-stream', 'Attachment'],
  ['a.png', undefined, '', 'Attachment'],
])('%s of type %s is %s', (url, contentType, type, label) => {
  expect(resolveMediaType({ url, contentType })).toBe(type)
  expect(mediaPreviewLabel([{ url, contentType }])).toBe(label)
})

it('counts several attachments', () => {
  const media = { url: 'https://files.example/a.png' }
  expect(mediaPreviewLabel([media, media])).toBe('2 attachments')
  expect(mediaPreviewLabel([])).toBe('Attachment')
})

it('offers all twenty types in file pickers', () => expect(MMS_ALLOWED_MIME_TYPES).toHaveLength(20))
