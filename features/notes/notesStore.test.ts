import { beforeEach, describe, expect, it } from 'vitest'
import { appBus } from '@/core/appBus'
import { replaceTransport } from '@/core/services/serviceClients'
import { fakeWire, heldAnswers, refuse, settled } from '@/test/wire'
import type { Note, NoteRemoteEvent } from './noteRecords'
import { selectNoteBucket, selectNotesFeed, useNotesStore } from './notesStore'

const store = useNotesStore.getState
const contactNotes = 'GET /api/references/contact/42/notes'
const everything = { refType: null, userUuid: null }

const time = (minute: number) => `2026-05-01T10:${String(minute).padStart(2, '0')}:00+00:00`
/** A note of the contact 42, written in the minute of its number. */
function note(minute: number, fields: Partial<Note> = {}): Note {
  return {
    id: `n${String(minute).padStart(2, '0')}`,
    refType: 'contact',
    refId: '42',
    body: `Note ${minute}`,
    userUuid: 'ann',
    createdAt: time(minute),
    updatedAt: time(minute),
    ...fields,
  }
}
const page = (notes: Note[], { total = notes.length, next = false } = {}) => ({
  member: notes,
  totalItems: total,
  ...(next && { view: { next: '?page=2' } }),
})
const event = (fields: Note, eventType = 'note.created') =>
  ({ ...fields, eventType, actorUuid: 'bob' }) as NoteRemoteEvent

const bucket = (refId = '42') => selectNoteBucket('contact', refId)(store())
const feed = () => selectNotesFeed(store())
const idsOf = (list: { items: readonly Note[] }) => list.items.map(({ id }) => id).join(' ')

function serve(answers: Record<string, unknown>) {
  const wire = fakeWire(answers)
  replaceTransport(wire.adapter)
  return wire
}

beforeEach(() => appBus.emit('auth:logout'))

describe('a first page', () => {
  /** Loads notes 1 to 3, asks again, and lets something happen before the answer. */
  async function reload(meanwhile: () => unknown, answer: unknown) {
    const held = heldAnswers()
    let asked = 0
    serve({
      [contactNotes]: (config: never) =>
        ++asked === 1 ? page([note(3), note(2), note(1)]) : held.hold(config),
      'POST /api/notes': note(4),
      'PATCH /api/notes/n02': note(2, { body: 'Newer', updatedAt: time(30) }),
    })
    await store().load('contact', 42)
    const done = store().load('contact', '42', { force: true })
    const [request] = await held.waiting(1)
    await meanwhile()
    request?.answer(answer)
    await done
  }
  const stale = page([note(3), note(2), note(1)])

  it.each<[string, () => unknown, unknown, string, number]>([
    [
      'keeps the own new note',
      () => store().create({ refType: 'contact', refId: '42', body: 'x' }),
      stale,
      'n04 n03 n02 n01',
      4,
    ],
    [
      'keeps a new note it brings too once',
      () => store().applyRemoteEvent(event(note(4))),
      page([note(4), note(3)]),
      'n04 n03',
      2,
    ],
    [
      'brings no note back that was deleted',
      () => store().applyRemoteEvent(event(note(2), 'note.deleted')),
      stale,
      'n03 n01',
      2,
    ],
    ['drops what the service has no more', () => {}, page([note(3)]), 'n03', 1],
    [
      'takes no old note in before its page',
      () => store().applyRemoteEvent(event(note(0, { updatedAt: time(50) }), 'note.updated')),
      page([note(3), note(2)], { total: 4, next: true }),
      'n03 n02',
      4,
    ],
  ])('%s', async (_, meanwhile, answer, ids, total) => {
    await reload(meanwhile, answer)
    expect(idsOf(bucket())).toBe(ids)
    expect(bucket()).toMatchObject({ loading: false, loaded: true, totalItems: total })
  })

  it('keeps the newer copy of an edited note', async () => {
    await reload(() => store().update(note(2), { body: 'Newer' }), stale)
    expect(bucket().items.map(({ body }) => body)).toEqual(['Note 3', 'Newer', 'Note 1'])
  })

  it('brings no note back that was deleted before it was ever listed', async () => {
    const held = heldAnswers()
    serve({ [contactNotes]: held.hold })
    const done = store().load('contact', 42)
    const [request] = await held.waiting(1)
    store().applyRemoteEvent(event(note(2), 'note.deleted'))
    request?.answer(stale)
    await done
    expect(idsOf(bucket())).toBe('n03 n01')
  })
})

it('shows a new note at once in a list with further pages', async () => {
  serve({
    [contactNotes]: page([note(5), note(4)], { total: 9, next: true }),
    'POST /api/notes': note(6),
  })
  await store().load('contact', 42)
  await store().create({ refType: 'contact', refId: '42', body: 'x' })
  expect(idsOf(bucket())).toBe('n06 n05 n04')
  expect(bucket()).toMatchObject({ hasNext: true, totalItems: 10 })
})

it('appends further pages, and leaves older notes to them', async () => {
  const wire = serve({
    [contactNotes]: ({ params }: { params: { page: number } }) =>
      params.page === 1
        ? page([note(5), note(4)], { total: 4, next: true })
        : page([note(4), note(3), note(2)], { total: 4 }),
  })
  await store().load('contact', 42)
  store().applyRemoteEvent(event(note(2, { updatedAt: time(59) }), 'note.updated'))
  expect(idsOf(bucket())).toBe('n05 n04')
  await store().loadMore('contact', 42)
  await store().loadMore('contact', 42)
  expect(idsOf(bucket())).toBe('n05 n04 n03 n02')
  expect(bucket()).toMatchObject({ page: 2, hasNext: false, totalItems: 4 })
  expect(wire.sent).toHaveLength(2)
})

it('says that notes could not be loaded, and keeps those it has', async () => {
  const answers: Record<string, unknown> = { [contactNotes]: refuse(500) }
  serve(answers)
  await store().load('contact', 42)
  expect(bucket()).toMatchObject({ loading: false, loaded: false, error: 'Failed to load notes' })
  answers[contactNotes] = page([note(1)])
  await store().load('contact', 42)
  answers[contactNotes] = refuse(500)
  await store().load('contact', 42, { force: true })
  expect(bucket()).toMatchObject({ items: [note(1)], loaded: true, error: 'Failed to load notes' })
})

it('loads many things at once, each once', async () => {
  const wire = serve({ 'GET /api/notes': page([note(1, { refId: '7' }), note(2, { refId: '7' })]) })
  await store().loadMany('contact', [5, '5', 7])
  await store().loadMany('contact', ['7', 5])
  expect(wire.sent.map(({ config }) => config.params.refId)).toEqual([['5', '7']])
  expect(idsOf(bucket('7'))).toBe('n02 n01')
  expect(bucket('5')).toMatchObject({ items: [], loaded: true, loading: false })
})

describe('a deletion', () => {
  it.each([
    ['taken', {}, 'n04 n03'],
    ['refused', refuse(403), 'n04 n03 n02'],
  ])('that is %s undoes nothing else', async (outcome, answer, left) => {
    const held = heldAnswers()
    const three = page([note(3), note(2), note(1)])
    serve({ [contactNotes]: three, 'GET /api/notes': three, 'DELETE /api/notes/n02': held.hold })
    await store().load('contact', 42)
    await store().loadFeed(everything)
    const removed = store()
      .remove(note(2))
      .then(
        () => 'taken',
        () => 'refused',
      )
    expect(idsOf(bucket())).toBe('n03 n01')
    expect(feed()).toMatchObject({ totalItems: 2 })

    const [request] = await held.waiting(1)
    // Read by the service before the deletion reached it.
    await store().load('contact', 42, { force: true })
    store().applyRemoteEvent(event(note(4)))
    store().applyRemoteEvent(event(note(1), 'note.deleted'))
    expect(idsOf(bucket())).toBe('n04 n03')
    request?.answer(answer)
    expect(await removed).toBe(outcome)
    expect(idsOf(bucket())).toBe(left)
    expect(idsOf(feed())).toBe(left)
  })
})

describe('the feed', () => {
  it('shows one set of filters at a time', async () => {
    const held = heldAnswers()
    serve({ 'GET /api/notes': held.hold })
    const older = store().loadFeed(everything)
    const newer = store().loadFeed({ refType: ['contact'], userUuid: 'ann' })
    const requests = await held.waiting(2)
    requests[1]?.answer(page([note(1)]))
    requests[0]?.answer(page([note(2)]))
    await Promise.all([older, newer])
    expect(idsOf(feed())).toBe('n01')
    expect(requests[1]?.config.params).toMatchObject({ refType: ['contact'], userUuid: 'ann' })

    store().applyRemoteEvent(event(note(5, { userUuid: 'bob' })))
    store().applyRemoteEvent(event(note(6, { refType: 'task' })))
    store().applyRemoteEvent(event(note(7)))
    expect(idsOf(feed())).toBe('n07 n01')
  })

  it('keeps a note that was written while it loaded', async () => {
    const held = heldAnswers()
    serve({ 'GET /api/notes': held.hold, 'POST /api/notes': note(9) })
    const done = store().loadFeed(everything)
    const [request] = await held.waiting(1)
    await store().create({ refType: 'contact', refId: '42', body: 'x' })
    request?.answer(page([note(1)]))
    await done
    expect(idsOf(feed())).toBe('n09 n01')
  })

  it('is asked for again after a failure alone', async () => {
    const answers: Record<string, unknown> = { 'GET /api/notes': refuse(500) }
    const wire = serve(answers)
    await store().loadFeed(everything)
    expect(feed()).toMatchObject({ loading: false, error: 'Failed to load notes' })
    answers['GET /api/notes'] = page([note(1)])
    await store().loadFeed(everything)
    await store().loadFeed(everything)
    expect(feed()).toMatchObject({ items: [note(1)], error: null })
    expect(wire.sent).toHaveLength(2)
  })
})

it('shows the next user nothing of what was asked before', async () => {
  const held = heldAnswers()
  serve({
    [contactNotes]: held.hold,
    'GET /api/notes': held.hold,
    'POST /api/notes': held.hold,
    'DELETE /api/notes/n01': held.hold,
  })
  const asked = [
    store().load('contact', 42),
    store().loadFeed(everything),
    store().loadMany('contact', [7]),
    store().create({ refType: 'contact', refId: '42', body: 'x' }),
    store()
      .remove(note(1))
      .catch(() => {}),
  ]
  const requests = await held.waiting(5)
  appBus.emit('auth:logout')
  for (const { config, answer } of requests) {
    answer(config.method === 'post' ? note(2) : config.method === 'delete' ? refuse(500) : page([note(1)]))
  }
  await Promise.all(asked)
  await settled()
  expect(store().buckets).toEqual({})
  expect(feed()).toMatchObject({ items: [], loading: false, loaded: false })
})
