import { beforeEach, expect, it } from 'vitest'
import { appBus } from '@/core/appBus'
import { replaceTransport } from '@/core/services/serviceClients'
import { fakeWire, heldAnswers } from '@/test/wire'
import { useEmailOutboxStore } from './emailOutboxStore'

const store = useEmailOutboxStore.getState
const shown = () =>
  store()
    .threads.map(({ threadId }) => threadId)
    .join(' ')
const page = (ids: string, hasMore = false) => ({
  items: ids.split(' ').map(threadId => ({ threadId, accountId: 'a', latestMessageAt: threadId })),
  hasMore,
})

beforeEach(() => appBus.emit('auth:logout'))

it('keeps older rows while there is more, and drops them once a page is the whole list', async () => {
  const answers = [page('5 4', true), page('3 4', true), page('6 5', true), page('6')]
  const wire = fakeWire({ 'GET /api/outbox/threads': () => answers.shift() })
  replaceTransport(wire.adapter)
  await store().fetchThreads()
  expect(await store().fetchThreads(null, 'all', false)).toEqual({ appended: 1, hasMore: true, error: null })
  expect(wire.sent[1]?.config.params.before).toBe('4')
  await store().fetchThreads()
  expect(shown()).toBe('6 5 4 3')
  await store().fetchThreads()
  expect(shown()).toBe('6')
})

it('starts anew for another mailbox, and reads once more what was asked for during a read', async () => {
  const { hold, waiting } = heldAnswers()
  replaceTransport(fakeWire({ 'GET /api/outbox/threads': hold }).adapter)
  void store().fetchThreads()
  const other = store().fetchThreads('a', 'failed')
  const [first, second] = await waiting(2)
  second!.answer(page('2'))
  await other
  first!.answer(page('1'))
  expect(shown()).toBe('2')

  const again = store().fetchThreads('a', 'failed')
  expect(await store().fetchThreads('a', 'failed')).toMatchObject({ skipped: true })
  const [, , third] = await waiting(3)
  third!.answer(page('3'))
  const [, , , fourth] = await waiting(4)
  fourth!.answer(page('4'))
  await again
  expect(shown()).toBe('4')
})
