import '@/app/pages/theme.css'
import { Profiler } from 'react'
import { expect } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { appBus } from '@/core/appBus'
import { config } from '@/core/config'
import { replaceTransport } from '@/core/services/serviceClients'
import { bench } from '@/test/bench'
import { fakeWire, settled } from '@/test/wire'
import { fetchThumbnail } from './attachments/attachmentFiles'
import { NotesPanel } from './NotesPanel'
import type { Note } from './noteRecords'
import { useNotesStore } from './notesStore'
import { useNotesSearch } from './page/useNotesSearch'

const store = useNotesStore.getState
const note = (id: number): Note => ({
  id: `n${id}`,
  refType: 'conversation_item',
  refId: String(id % 500),
  body: `Note ${id}`,
  userUuid: 'ann',
  createdAt: '2026-05-01T10:00:00Z',
  updatedAt: '2026-05-01T10:00:00Z',
})

/** A thousand notes on 500 calls and texts. */
async function loadNotes(items = 500) {
  appBus.emit('auth:logout')
  const notes = Array.from({ length: 1000 }, (_, id) => note(id))
  const wire = fakeWire({
    'GET /api/notes': ({ params }: { params: { refId: string[] } }) => ({
      member: notes.filter(({ refId }) => params.refId.includes(refId)),
    }),
    'GET /api/notes/search': { member: [] },
  })
  replaceTransport(wire.adapter)
  await store().loadMany(
    'conversation_item',
    Array.from({ length: items }, (_, id) => id),
  )
  return wire
}

bench('requests for the comments of a conversation with 200 items', 4, async () => {
  const wire = await loadNotes(200)
  return wire.sent.length
})

bench('redraws of the notes of 20 things when 100 notes of others change', 0, async () => {
  await loadNotes()
  let renders = 0
  await render(
    Array.from({ length: 20 }, (_, refId) => (
      <Profiler key={refId} id="panel" onRender={() => renders++}>
        <NotesPanel refType="conversation_item" refId={String(refId)} />
      </Profiler>
    )),
  )
  await expect.element(page.getByText('Note 519')).toBeInTheDocument()
  await settled()
  const before = renders
  for (let id = 100; id < 200; id++) {
    store().applyRemoteEvent({ ...note(id), body: 'Changed', eventType: 'note.updated' })
    await settled()
  }
  expect(store().buckets['conversation_item:100']?.items.at(-1)?.body).toBe('Changed')
  return renders - before
})

bench('requests for 200 thumbnails scrolled past twice', 200, async () => {
  const { origin } = new URL(config.api.notesUrl)
  const paths = Array.from({ length: 200 }, (_, index) => `/small/${index}.png`)
  const wire = fakeWire(Object.fromEntries(paths.map(path => [`GET ${origin}${path}`, new Blob()])))
  replaceTransport(wire.adapter)
  for (const path of [...paths, ...paths]) await fetchThumbnail(path)
  return wire.sent.length
})

function Search({ query }: { query: string }) {
  const { loading } = useNotesSearch({ query, refType: null, userUuid: null, canOpenTasks: true })
  return <p>{loading ? 'Searching' : 'Done'}</p>
}

bench('searches for ten letters typed without a pause', 1, async () => {
  const wire = await loadNotes(0)
  const screen = await render(<Search query="" />)
  for (let letters = 1; letters <= 10; letters++) {
    await screen.rerender(<Search query={'conference'.slice(0, letters)} />)
  }
  await expect.element(page.getByText('Done')).toBeVisible()
  expect(wire.sent.at(-1)?.config.params.q).toBe('conference')
  return wire.sent.length
})
