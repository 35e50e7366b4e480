import axios from 'axios'
import { describe, expect, it } from 'vitest'
import { mockAdapter } from './mockTransport'

const client = axios.create({ baseURL: 'https://anywhere.example', adapter: mockAdapter })
const get = async (url: string, params?: object) => (await client.get(url, { params })).data

const ids = (collection: { member: { id: unknown }[] }) => collection.member.map(record => record.id)

describe('lists', () => {
  it.each([
    ['/api/conversations', {}, 50],
    ['/api/conversations', { 'search[ownerNumber][]': ['14155550150'] }, 50],
    ['/api/conversations', { 'search[ownerNumber]': '14155550150' }, 17],
    ['/api/conversations', { 'search[ownerNumber]': '14155550100', 'search[peerNumber]': '15105550112' }, 1],
    ['/api/conversation_items', {}, 63],
    ['/api/conversation_items', { 'search[type][]': ['sms'] }, 23],
    ['/api/conversation_items', { 'search[type][]': ['call'], 'search[missed]': 'true' }, 9],
    ['/api/conversation_items', { 'search[recordingType][]': 'voicemail' }, 1],
    ['/api/conversation_items', { 'search[recordingType][]': ['null'], 'search[type][]': ['call'] }, 17],
    ['/api/rooms', { type: 'direct' }, 2],
    ['/api/rooms', { 'id[]': ['650000000000000000000003'] }, 1],
    ['/api/messages', { roomId: '/api/rooms/650000000000000000000002' }, 9],
    ['/api/messages', { roomId: 'gone' }, 0],
    ['/api/notes', { refType: ['contact', 'task'] }, 5],
    [
      '/api/notes',
      new URLSearchParams([
        ['refId[]', '900101'],
        ['refId[]', '900102'],
      ]),
      2,
    ],
    ['/api/notes/search', { q: 'SHOWROOM' }, 3],
    ['/api/references/contact/1/notes', {}, 1],
    ['/api/users-all?page=2', {}, 7],
    ['/api/unheard-of', {}, 0],
  ])('%s with %o has %i records', async (url, params, count) => {
    const answer = await get(url, params)
    expect(answer.member).toHaveLength(count)
    expect(answer.totalItems).toBe(count)
  })

  it('gives the owner filter of the history any way of writing a number', async () => {
    const written = await get('/api/conversation_items', { 'search[ownerNumber][]': '+1 (415) 555-0150' })
    const plain = await get('/api/conversation_items', { 'search[ownerNumber][]': '14155550150' })
    expect(ids(written)).toEqual(ids(plain))
    expect(written.totalItems).toBeGreaterThan(0)
  })

  it('pages a conversation from its newest item', async () => {
    const search = { 'search[conversation]': 9001 }
    expect(ids(await get('/api/conversation_items', search))).toEqual([900104, 900103, 900102, 900101])
    const older = await get('/api/conversation_items', { ...search, 'id[lt]': 900103 })
    expect(ids(older)).toEqual([900102, 900101])
  })

  it('gives what was said around one item, none of it twice', async () => {
    const search = { 'search[ownerNumber]': '14155550100', 'search[peerNumber]': '15105550112' }
    const older = await get('/api/conversation_items', { ...search, 'id[lte]': 900102 })
    const newer = await get('/api/conversation_items', { ...search, 'id[gt]': 900102, 'order[id]': 'asc' })
    expect([...ids(older), ...ids(newer)]).toEqual([900102, 900101, 900103, 900104])
  })
})

describe('what the user writes', () => {
  it('answers a chat message with its own room, text and files', async () => {
    const body = {
      roomId: '/api/rooms/650000000000000000000001',
      message: 'Hello',
      attachments: [{ url: '/x', name: 'x.png' }],
    }
    const { data } = await client.post('/api/messages', body)
    expect(data).toMatchObject(body)
  })

  it('answers a new room and a pinned one with what was asked for', async () => {
    const room = { type: 'direct', name: '', usersIds: ['me', 'ann'] }
    const { data } = await client.post('/api/rooms', room)
    expect(data).toMatchObject(room)
    expect(data.id).toMatch(/^[\da-f]{24}$/)
    expect(await get(`/api/rooms/${data.id}`)).toEqual(data)
    expect((await client.post('/api/pinned_rooms', { roomId: data.id })).data).toMatchObject({
      roomId: data.id,
    })
  })

  it('answers a caller name with the number that has it now', async () => {
    const { data } = await client.post('/api/numbers/2/cnam', { name: 'Larkfield' })
    expect(data).toMatchObject({ id: 2, cnam: 'Larkfield' })
  })

  it('keeps reference, title and files of an edited note', async () => {
    const [note] = (await get('/api/notes')).member
    const { data } = await client.patch(`/api/notes/${note.id}`, { body: 'New text' })
    expect(data).toEqual({ ...note, body: 'New text', updatedAt: expect.any(String) })

    const { data: created } = await client.post('/api/notes', { refType: 'task', refId: 7, body: 'One' })
    const { data: edited } = await client.patch(`/api/notes/${created.id}`, { body: 'Two' })
    expect(edited).toMatchObject({ refType: 'task', refId: '7', body: 'Two' })
  })

  it('never changes the canned records', async () => {
    const before = await get('/api/contacts')
    before.member[0].firstName = 'Changed by a store'
    expect((await get('/api/contacts')).member[0].firstName).not.toBe(before.member[0].firstName)
  })

  it('names an uploaded file, also when none came', async () => {
    const form = new FormData()
    form.append('file', new File(['12345'], 'plan.pdf', { type: 'application/pdf' }))
    const { data } = await client.post('/api/media/upload', form)
    expect(data).toMatchObject({ name: 'plan.pdf', type: 'application/pdf', size: 5 })
    expect((await client.post('/api/media/upload')).data).toMatchObject({ name: 'attachment', size: 0 })
  })
})

it('refuses to hand out files, which do not exist', async () => {
  const file = client.get('/api/media/mock-0-0.pdf', { responseType: 'blob' })
  await expect(file).rejects.toMatchObject({ response: { status: 404 } })
})
