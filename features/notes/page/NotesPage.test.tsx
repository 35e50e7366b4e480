import '@/app/pages/theme.css'
import type { InternalAxiosRequestConfig } from 'axios'
import { createMemoryRouter, RouterProvider } from 'react-router'
import { beforeEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { appBus } from '@/core/appBus'
import type { Profile } from '@/core/services/records'
import { replaceTransport } from '@/core/services/serviceClients'
import { useAuthStore } from '@/core/session/session'
import type { ConversationItem } from '@/features/history/historyRecords'
import { useTaskPermissionsStore } from '@/features/tasks/taskPermissionsStore'
import { fakeWire, heldAnswers, lostConnection, refuse } from '@/test/wire'
import type { Note } from '../noteRecords'
import { useNotesStore } from '../notesStore'
import { itemLabel } from './itemPreviews'
import { NotesPage } from './NotesPage'

const note = (id: string, fields: Partial<Note> = {}): Note => ({
  id,
  refType: 'general',
  refId: id,
  body: `Note ${id}`,
  userUuid: 'me',
  createdAt: '2026-05-01T10:00:00Z',
  updatedAt: '2026-05-01T10:00:00Z',
  ...fields,
})
const list = (notes: Note[], hasNext = false) => ({
  member: notes,
  ...(hasNext && { view: { next: '?page=2' } }),
})

function serve(answers: Record<string, unknown>) {
  const wire = fakeWire({ 'GET /api/notes': list([note('a')]), ...answers })
  replaceTransport(wire.adapter)
  const paramsOf = (line: string) =>
    wire.sent.filter(one => one.line === line).map(({ config }) => config.params)
  return {
    ...wire,
    feeds: () => paramsOf('GET /api/notes'),
    searches: () => paramsOf('GET /api/notes/search'),
  }
}
const show = () => {
  const router = createMemoryRouter([{ path: '/', element: <NotesPage /> }])
  return render(
    <div style={{ height: 500, display: 'flex' }}>
      <RouterProvider router={router} />
    </div>,
  )
}
const search = page.getByRole('textbox', { name: 'Search notes' })
const row = (id: string) => page.getByText(`Note ${id}`)

beforeEach(async () => {
  await page.viewport(1280, 800)
  appBus.emit('auth:logout')
  useAuthStore.setState({ user: { uuid: 'me', roles: ['ROLE_USER'] } as unknown as Profile })
})

it('searches from the second letter, and shows only what the last query found', async () => {
  const held = heldAnswers()
  const wire = serve({ 'GET /api/notes/search': held.hold })
  await show()
  await expect.element(row('a')).toBeVisible()
  await search.fill('o')
  await search.fill('on')
  const [first] = await held.waiting(1)
  await search.fill('one')
  const [, second] = await held.waiting(2)
  second?.answer(list([note('one'), note('two', { userUuid: 'ann' })], true))
  first?.answer(list([note('old')]))
  await expect.element(row('one')).toBeVisible()
  await expect.element(row('old')).not.toBeInTheDocument()
  expect(wire.searches().map(({ q }) => q)).toEqual(['on', 'one'])

  // Nothing of the user's own on this page; a further one may have it.
  await page.getByRole('radio', { name: 'Mine' }).click()
  const [, , third] = await held.waiting(3)
  third?.answer(list([note('two', { userUuid: 'ann' })], true))
  await expect.element(page.getByText('No notes match your search')).toBeVisible()
  await page.getByRole('button', { name: 'Load more' }).click()
  const [, , , fourth] = await held.waiting(4)
  expect(fourth?.config.params).toEqual({ q: 'one', page: 2 })
  fourth?.answer(list([note('three')]))
  await expect.element(row('three')).toBeVisible()

  await page.getByRole('radio', { name: 'All' }).click()
  await page.getByRole('button', { name: 'Clear search' }).click()
  await expect.element(row('a')).toBeVisible()
  expect(wire.feeds()).toHaveLength(1)
})

it("shows the user's own changes in what a search found", async () => {
  serve({
    'GET /api/notes/search': list([note('a'), note('b')]),
    'PATCH /api/notes/a': note('a', { body: 'Changed' }),
    'DELETE /api/notes/b': refuse(403),
  })
  await show()
  await search.fill('note')
  await expect.element(row('b')).toBeVisible()
  await useNotesStore.getState().update(note('a'), { body: 'Changed' })
  await expect.element(page.getByText('Changed')).toBeVisible()
  const removed = useNotesStore.getState().remove(note('b'))
  await expect.element(row('b')).not.toBeInTheDocument()
  await removed.catch(() => {})
  await expect.element(row('b')).toBeVisible()
})

it('shows what a colleague has just written to whoever changes a note that a search found', async () => {
  serve({ 'GET /api/notes/search': list([note('b')]) })
  await show()
  await search.fill('note')
  await row('b').click()
  await page.getByRole('dialog').getByRole('button', { name: 'Note actions' }).click()
  await page.getByRole('menuitem', { name: 'Edit' }).click()
  await page.getByRole('textbox', { name: 'Note', exact: true }).fill('Mine')
  const theirs = note('b', { body: 'Theirs', updatedAt: '2026-05-01T11:00:00Z' })
  useNotesStore.getState().applyRemoteEvent({ ...theirs, eventType: 'note.updated' })
  await expect.element(page.getByRole('dialog').getByText('Theirs')).toBeVisible()
})

it('leaves out tasks for who may not read them', async () => {
  const wire = serve({ 'GET /api/notes/search': list([note('b'), note('t', { refType: 'task' })]) })
  useTaskPermissionsStore.setState({ myPermissions: [] })
  await show()
  await expect.element(row('a')).toBeVisible()
  expect(wire.feeds()[0].refType).toEqual([
    'contact',
    'conversation',
    'conversation_item',
    'chat_message',
    'general',
  ])
  await expect.element(page.getByRole('button', { name: 'Tasks' })).not.toBeInTheDocument()
  await search.fill('note')
  await expect.element(row('b')).toBeVisible()
  await expect.element(row('t')).not.toBeInTheDocument()
})

it('opens a note by key, and closes it when it is deleted elsewhere', async () => {
  serve({ 'GET /api/notes': list([note('a'), note('b')]) })
  await show()
  await expect.element(row('b')).toBeVisible()
  const rows = () => [...document.querySelectorAll<HTMLElement>('tr[data-note]')]
  rows()[0]?.focus()
  await userEvent.keyboard('{ArrowDown}{Enter}')
  const dialog = page.getByRole('dialog')
  await expect.element(dialog.getByText('Not attached to anything')).toBeVisible()
  useNotesStore.getState().applyRemoteEvent({ ...note(rows()[1]!.dataset.note!), eventType: 'note.deleted' })
  await expect.element(dialog).not.toBeInTheDocument()
  expect(rows()).toHaveLength(1)
})

it('does not pass off what the last query found as an answer to one that failed', async () => {
  let isUp = true
  serve({
    'GET /api/notes/search': ({ params }: InternalAxiosRequestConfig) =>
      isUp ? list([note(params.q)]) : refuse(502),
  })
  await show()
  await search.fill('first')
  await expect.element(row('first')).toBeVisible()
  isUp = false
  await search.fill('second')
  await expect.element(page.getByText('Search failed')).toBeVisible()
  await expect.element(row('first')).not.toBeInTheDocument()
  isUp = true
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect.element(row('second')).toBeVisible()
})

it('tells when further notes do not come, and loads them when asked again', async () => {
  let isUp = false
  serve({
    'GET /api/notes': ({ params }: InternalAxiosRequestConfig) =>
      params.page === 1 ? list([note('a')], true) : isUp ? list([note('b')]) : refuse(502),
  })
  await show()
  await page.getByRole('button', { name: 'Load more' }).click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('Failed to load more notes')
  isUp = true
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect.element(row('b')).toBeVisible()
})

it('keeps its columns in a narrow window, however many notes there are', async () => {
  await page.viewport(640, 800)
  serve({ 'GET /api/notes': list(Array.from({ length: 60 }, (_, index) => note(`${index}`))) })
  await show()
  await expect.poll(() => document.querySelectorAll('tr[data-note]').length).toBeGreaterThan(5)
  const rightOf = (selector: string) => document.querySelector(selector)!.getBoundingClientRect().right
  expect(rightOf('th:last-child')).toBeCloseTo(rightOf('table'), 0)
})

it('asks once for a call or text, and again after a failure that says nothing of it', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const about = (id: string, refId: string) => note(id, { refType: 'conversation_item', refId })
  const numbers = { ownerNumber: '12025550101', peerNumber: '12025550111' }
  const text = { id: 7, type: 'sms', direction: 'inbound', message: 'Hello there', ...numbers }
  let isUp = false
  const wire = serve({
    'GET /api/notes': list([about('a', '7'), about('b', '7'), about('c', '8')]),
    'GET /api/conversation_items/7': (_: InternalAxiosRequestConfig) => (isUp ? text : lostConnection),
    'GET /api/conversation_items/8': refuse(404),
  })
  const count = (id: number) =>
    wire.lines().filter(line => line === `GET /api/conversation_items/${id}`).length
  const first = await show()
  await expect.poll(() => page.getByText('Call / SMS unavailable').elements()).toHaveLength(3)
  expect([count(7), count(8)]).toEqual([1, 1])
  await first.unmount()
  isUp = true
  await show()
  await expect.poll(() => page.getByText('Hello there').elements()).toHaveLength(2)
  expect([count(7), count(8)]).toEqual([2, 1])
})

it.each<[Partial<ConversationItem>, string]>([
  [{ type: 'sms' }, 'SMS received'],
  [{ type: 'sms', direction: 'outbound' }, 'SMS sent'],
  [{ recordingType: 'voicemail', duration: 75, missed: true }, 'Voicemail · 01:15'],
  [{ recordingType: 'voicemail', duration: 0 }, 'Voicemail'],
  [{ missed: true }, 'Missed call'],
  [{ missed: true, direction: 'outbound' }, 'Unanswered call'],
  [{ talkSeconds: 3600, duration: 4000 }, 'Incoming call · 60:00'],
  [{ direction: 'outbound', duration: 7.6 }, 'Outgoing call · 00:07'],
  [{ talkSeconds: 0, duration: 20 }, 'Incoming call'],
])('%o reads "%s"', (item, label) => {
  expect(itemLabel({ type: 'call', direction: 'inbound', ...item } as ConversationItem)).toBe(label)
})
