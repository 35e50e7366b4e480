import { AxiosError, type AxiosResponse } from 'axios'
import { expect, it } from 'vitest'
import { config } from '@/core/config'
import { replaceTransport } from '@/core/services/serviceClients'
import { fakeWire } from '@/test/wire'
import { isEditedNote, type Note } from './noteRecords'
import { notesApi, notesErrorMessage } from './notesClient'

it('asks for the notes of 120 things in batches, each to its last page', async () => {
  const wire = fakeWire({
    'GET /api/notes': ({ params }: { params: { page: number; refId: string[] } }) => ({
      'hydra:member': [{ id: `${params.refId[0]}-${params.page}` }],
      ...(params.refId[0] === '50' && params.page === 1 && { 'hydra:view': { 'hydra:next': '?page=2' } }),
    }),
  })
  replaceTransport(wire.adapter)
  const notes = await notesApi.fetchNotesForMany(
    'conversation_item',
    Array.from({ length: 120 }, (_, id) => id),
  )
  expect(wire.sent.map(({ config }) => [config.params.refId.length, config.params.page])).toEqual([
    [50, 1],
    [50, 1],
    [50, 2],
    [20, 1],
  ])
  expect(notes.map(({ id }) => id)).toEqual(['0-1', '50-1', '50-2', '100-1'])
})

const service = new URL(config.api.notesUrl)
it.each([
  ['/api/media/x.png', true],
  ['api/media/x.png', true],
  [`${service.origin}/api/media/x.png`, true],
  ['https://files.example/x.png', false],
  ['//files.example/x.png', false],
  [`${service.protocol}//${service.hostname}:1/x.png`, false],
  [`ftp://${service.host}/x.png`, false],
  ['data:text/html,x', false],
])('fetches the file at %s: %s', async (url, fetched) => {
  const file = new Blob(['x'])
  const wire = fakeWire({ [`GET ${service.origin}/api/media/x.png`]: file })
  replaceTransport(wire.adapter)
  const answer = notesApi.fetchNoteAttachmentBlob(url)
  if (fetched) expect(await answer).toBe(file)
  else await expect(answer).rejects.toThrow('Attachment URL is not on the notes service')
  expect(wire.sent).toHaveLength(fetched ? 1 : 0)
})

const failed = (status: number, data: unknown = {}) =>
  new AxiosError('Request failed', undefined, undefined, null, { status, data } as AxiosResponse)
it.each([
  [failed(503, { detail: 'x' }), 'Notes storage is temporarily unavailable. Please try again later.'],
  [failed(502, { detail: 'x' }), 'Failed'],
  [failed(422, { detail: 'x', violations: [{}, { message: 'Too long' }] }), 'Too long'],
  [failed(422, { violations: [], description: 'Last' }), 'Last'],
  [failed(404, { 'hydra:description': 'Not found' }), 'Not found'],
  [failed(413, '<html>'), 'Failed'],
  [new AxiosError('Network Error', 'ERR_NETWORK'), 'Failed'],
  [new Error('x'), 'Failed'],
])('tells a failure in words: %o', (error, text) => expect(notesErrorMessage(error, 'Failed')).toBe(text))

it.each([
  ['2026-05-01T10:00:03.000Z', false],
  ['2026-05-01T10:00:03.001Z', true],
])('a note written at 10:00 and changed at %s counts as edited: %s', (updatedAt, edited) => {
  expect(isEditedNote({ createdAt: '2026-05-01T10:00:00.000Z', updatedAt } as Note)).toBe(edited)
})
