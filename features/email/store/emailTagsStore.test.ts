import { expect, it } from 'vitest'
import { replaceTransport } from '@/core/services/serviceClients'
import { fakeWire, refuse } from '@/test/wire'
import { useEmailTagsStore } from './emailTagsStore'

it('makes a tag once when only the answer was lost', async () => {
  const made = { id: 'new', name: 'Urgent', type: 'user' }
  const lists = [{ items: [] }, refuse(502), { items: [made] }]
  const wire = fakeWire({
    'GET /api/mailboxes/m/tags': () => lists.shift(),
    'POST /api/mailboxes/m/tags': refuse(504),
  })
  replaceTransport(wire.adapter)
  const { fetchTags, createTag } = useEmailTagsStore.getState()
  await fetchTags('m')
  await expect(createTag('m', 'Urgent')).rejects.toThrow()
  expect(await createTag('m', 'Urgent')).toEqual(made)
  expect(wire.lines().filter(line => line.startsWith('POST'))).toHaveLength(1)
  expect(useEmailTagsStore.getState().tagsByMailbox.m).toEqual([made])
})
