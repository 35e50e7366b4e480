import { expect, it } from 'vitest'
import { replaceTransport } from '@/core/services/serviceClients'
import type { ConversationItem } from '@/features/history/historyRecords'
import { fakeWire, refuse } from '@/test/wire'
import { findConversations } from '../findConversations'
import { mergeActivityItems, readActivity, withSentItems } from './contactActivity'

const item = (id: number, createdAt: string, externalId = '') =>
  ({ id, createdAt, externalId }) as ConversationItem
const ids = (items: readonly { id: number }[]) => items.map(({ id }) => id)

it('puts the newest first, the larger id of one moment first, and each item once', () => {
  const items = [
    item(1, '2026-05-01T10:00:00Z'),
    item(2, '2026-05-01T10:00:00+00:00'),
    item(3, '2026-05-01T11:30:00+02:00'),
    item(2, '2026-05-01T10:00:00Z'),
  ]
  expect(ids(mergeActivityItems(items))).toEqual([2, 1, 3])
})

it('drops a sent message once the service lists it', () => {
  const sent = [item(-2, '2026-05-01T12:00:00Z', 'm2'), item(-1, '2026-05-01T11:00:00Z')]
  const loaded = [item(5, '2026-05-01T10:00:00Z', 'm1')]
  expect(ids(withSentItems(loaded, sent))).toEqual([-2, -1, 5])
  expect(ids(withSentItems([item(6, '2026-05-01T12:00:01Z', 'm2'), ...loaded], sent))).toEqual([6, -1, 5])
})

it('finds the conversations of every number, however it is written', async () => {
  const conversations = ['12025550111', '442025550111', '12025550199'].map((peerNumber, id) => ({
    id,
    peerNumber,
  }))
  const wire = fakeWire({ 'GET /api/conversations': { member: conversations } })
  replaceTransport(wire.adapter)
  expect(ids(await findConversations(['2025550111'], '14155550100'))).toEqual([0, 1])
  expect(wire.sent[0]!.config.params).toMatchObject({
    'search[peerNumber][]': ['2025550111', '12025550111'],
    'search[ownerNumber]': '14155550100',
  })
})

it('reads on where each conversation stands, and offers more while one may still have some', async () => {
  const pages: Record<string, unknown> = { 1: { member: [item(9, ''), item(8, '')] }, 2: refuse(500) }
  const wire = fakeWire({
    'GET /api/conversation_items': ({ params }: { params: Record<string, string> }) =>
      pages[params['search[conversation]']!],
  })
  replaceTransport(wire.adapter)
  const first = await readActivity([1, 2])
  expect(first).toMatchObject({ hasMore: true, cursors: new Map([[1, 8]]) })

  pages[1] = { member: [] }
  expect((await readActivity([1, 2], first.cursors)).hasMore).toBe(true)
  expect(wire.sent.at(-2)!.config.params).toMatchObject({ 'id[lt]': '8' })

  pages[2] = { member: [] }
  expect((await readActivity([1, 2], first.cursors)).hasMore).toBe(false)

  pages[1] = pages[2] = refuse(500)
  await expect(readActivity([1, 2])).rejects.toThrow()
})
