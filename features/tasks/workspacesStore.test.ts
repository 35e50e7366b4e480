import { beforeEach, expect, it } from 'vitest'
import { appBus } from '@/core/appBus'
import type { Profile } from '@/core/services/records'
import { replaceTransport } from '@/core/services/serviceClients'
import { useAuthStore } from '@/core/session/session'
import { fakeWire, heldAnswers, lostConnection, refuse } from '@/test/wire'
import type { Workspace } from './taskRecords'
import { selectStatuses, useWorkspacesStore } from './workspacesStore'

const board = (id: string, position: number, fields: Partial<Workspace> = {}) =>
  ({ id, name: id, position, creatorUuid: 'ann', members: ['me'], statuses: [], ...fields }) as Workspace
const store = useWorkspacesStore.getState
const known = () => [store().order.join(' '), store().currentId]

function serve(answers: Parameters<typeof fakeWire>[0]) {
  const wire = fakeWire({ 'GET /api/workspaces': { member: [board('b', 2), board('a', 1)] }, ...answers })
  replaceTransport(wire.adapter)
  return wire
}

beforeEach(() => {
  appBus.emit('auth:logout')
  useAuthStore.setState({ user: { uuid: 'me' } as Profile })
})

it.each([
  ['b', 'b'],
  ['gone', 'a'],
  [null, 'a'],
])('with %s on screen last time shows %s', async (last, current) => {
  serve({})
  store().selectWorkspace(last)
  await store().fetchAll()
  expect(known()).toEqual(['a b', current])
})

it.each([
  ['a board without the user leaves', 'workspace.member_removed', { members: ['ann'] }, ['b', 'b']],
  ["the user's own board stays", 'workspace.updated', { members: [], creatorUuid: 'me' }, ['a b', 'a']],
  ['a deleted board leaves', 'workspace.deleted', {}, ['b', 'b']],
  ['boards keep their order', 'workspace.updated', { position: 3 }, ['b a', 'a']],
])('%s', async (_, eventType, fields, expected) => {
  serve({})
  await store().fetchAll()
  store().applyWorkspaceEvent({ ...board('a', 1, fields), eventType })
  expect(known()).toEqual(expected)
})

it('keeps what colleagues did to a board when the own change is refused', async () => {
  const { hold, waiting } = heldAnswers()
  serve({ 'PATCH /api/workspaces/a': hold })
  await store().fetchAll()
  const renamed = store().renameWorkspace('a', 'mine')
  const column = { id: 'c', workspaceId: 'a', name: 'New', color: null, position: 1 }
  store().applyStatusEvent({ ...column, eventType: 'status.created' })
  expect(store().byId.a?.name).toBe('mine')
  const [request] = await waiting(1)
  request?.answer(refuse(403))
  expect(await renamed).toBe(false)
  expect([store().byId.a?.name, selectStatuses(store()), store().error]).toEqual([
    'a',
    [column],
    "You don't have permission to rename the workspace.",
  ])
})

it('keeps a board whose deletion is refused', async () => {
  serve({ 'DELETE /api/workspaces/a': refuse(403) })
  await store().fetchAll()
  expect(await store().removeWorkspace('a')).toBe(false)
  expect(known()).toEqual(['a b', 'a'])
})

it.each([
  ['board', 'POST /api/workspaces', () => store().addWorkspace('new')],
  ['column', 'POST /api/workspaces/a/statuses', () => store().addStatus('a', { name: 'new', color: null })],
])('makes a %s once when the answer is lost', async (_, line, add) => {
  const column = { id: 'new', workspaceId: 'a', name: 'new', color: null, position: 1 }
  const made = [board('a', 1, { statuses: [column] }), board('new', 2, { creatorUuid: 'me' })]
  let member = [board('a', 1)]
  const wire = serve({
    'GET /api/workspaces': () => ({ member }),
    [line]: () => {
      member = made
      return lostConnection
    },
  })
  await store().fetchAll()
  expect(await add()).toBeTruthy()
  expect(wire.lines().filter(sent => sent === line)).toHaveLength(1)
})

it('asks anew for the columns after one has moved, also when a load is under way', async () => {
  const { hold, waiting } = heldAnswers()
  const wire = serve({ 'GET /api/workspaces': hold, 'PATCH /api/statuses/c': { id: 'c' } })
  void store().fetchAll()
  const moved = store().editStatus('a', 'c', { position: 1 })
  const [before] = await waiting(1)
  before?.answer({ member: [board('a', 1)] })
  const [, after] = await waiting(2)
  after?.answer({ member: [board('a', 1, { name: 'after' })] })
  expect(await moved).toBe(true)
  expect([store().byId.a?.name, wire.lines().length]).toEqual(['after', 3])
})
