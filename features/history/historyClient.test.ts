import { expect, it } from 'vitest'
import { replaceTransport } from '@/core/services/serviceClients'
import { fakeWire } from '@/test/wire'
import { getConversationsByIds } from './historyClient'

it('leaves out conversations that do not come', async () => {
  const wire = fakeWire({ 'GET /api/conversations/1': { id: 1 }, 'GET /api/conversations/3': { id: 3 } })
  replaceTransport(wire.adapter)
  expect(await getConversationsByIds([1, 2, 3])).toMatchObject([{ id: 1 }, { id: 3 }])
  wire.sent.length = 0
  expect(await getConversationsByIds([])).toEqual([])
  expect(wire.sent).toEqual([])
})
