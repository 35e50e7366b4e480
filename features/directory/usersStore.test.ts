import { beforeEach, expect, it } from 'vitest'
import { appBus } from '@/core/appBus'
import type { User } from '@/core/services/records'
import { replaceTransport } from '@/core/services/serviceClients'
import { fakeWire, heldAnswers, refuse, settled } from '@/test/wire'
import { matchesInternalExtension, SYSTEM_USER_UUIDS, useUsersStore } from './usersStore'

const user = (id: number, fields: Partial<User> = {}) => ({ id, uuid: `u${id}`, email: '', ...fields })
const users = useUsersStore.getState

function serve(answers: Record<string, unknown>) {
  const wire = fakeWire(answers)
  replaceTransport(wire.adapter)
  return wire
}

beforeEach(() => appBus.emit('auth:logout'))

it.each<[string, Partial<User> | undefined, string, string]>([
  [SYSTEM_USER_UUIDS[0]!, { firstName: 'Ann' }, 'MARNU', 'MA'],
  ['u1', { firstName: 'Ann ', lastName: 'Li', email: 'ann@example.com' }, 'Ann  Li', 'AL'],
  ['u1', { firstName: 'Ann', lastName: null }, 'Ann', 'AN'],
  ['u1', { email: 'bob@example.com' }, 'bob@example.com', 'BO'],
  ['u1', {}, 'u1', 'U1'],
  ['ab12', undefined, 'ab12', 'AB'],
])('names %s %o', (uuid, fields, name, initials) => {
  useUsersStore.setState({ usersByUuid: fields ? { [uuid]: user(1, fields) } : {} })
  expect([users().getUserDisplayName(uuid), users().getUserInitials(uuid)]).toEqual([name, initials])
})

it.each([
  ['101', true],
  ['0101', false],
  ['', false],
  [undefined, false],
])('takes %j for a colleague: %s', (number, isColleague) => {
  const known = { u1: user(1, { sipExtension: '101' }), u2: user(2, { sipExtension: '' }), u3: user(3) }
  expect(matchesInternalExtension(known, number)).toBe(isColleague)
})

it('reads everybody once, again after a failure, and whenever it is forced', async () => {
  const answers = [refuse(500), { member: [user(1), user(2, { uuid: undefined })] }, { member: [user(3)] }]
  const wire = serve({ 'GET /api/users-all': () => answers.shift() })
  await Promise.all([users().fetchAllUsers(), users().fetchAllUsers()])
  expect(wire.sent).toHaveLength(1)
  await users().fetchAllUsers()
  await users().fetchAllUsers()
  expect(wire.sent).toHaveLength(2)
  expect(users().allUsers).toHaveLength(2)
  await users().fetchAllUsers(true)
  expect(Object.keys(users().usersByUuid)).toEqual(['u1', 'u3'])
})

it('shows the page asked for last and knows the people of both', async () => {
  const { hold, waiting } = heldAnswers()
  serve({ 'GET /api/users': hold })
  void users().fetchUsers(1)
  void users().fetchUsers(3)
  void users().fetchUsers(2, true)
  const [first, second] = await waiting(2)
  second!.answer({ member: [user(2)], totalItems: 9, view: { next: '/3', previous: '/1' } })
  first!.answer({ member: [user(1)], totalItems: 9 })
  await settled()
  expect(users()).toMatchObject({
    users: [{ id: 2 }],
    currentPage: 2,
    totalItems: 9,
    hasNextPage: true,
    hasPreviousPage: true,
    loading: false,
  })
  expect(Object.keys(users().usersByUuid).toSorted()).toEqual(['u1', 'u2'])
})

it('sends only the numbers that change', async () => {
  const wire = serve({ 'POST /api/users/7/update_numbers': {} })
  await users().syncUserNumbers(7, [1, 2], [2, 3])
  await users().syncUserNumbers(7, [2, 1], [1, 2])
  expect(wire.sent.map(({ body }) => body)).toEqual([{ add: [1], remove: [3] }])
})

it('hands a refused change to the caller and keeps its text', async () => {
  serve({ 'PATCH /api/users/7': refuse(422, { detail: 'Taken' }) })
  await expect(users().updateUser(7, { sipExtension: '101' })).rejects.toMatchObject({
    response: { data: { detail: 'Taken' } },
  })
  expect(users()).toMatchObject({ saving: false, error: 'Taken' })
})

it('forgets a deleted user', async () => {
  useUsersStore.setState({ users: [user(1)], usersByUuid: { u1: user(1), u2: user(2) }, totalItems: 2 })
  serve({ 'DELETE /api/users/1': '', 'DELETE /api/users/2': '' })
  await users().deleteUser(1)
  await users().deleteUser(2)
  expect(users()).toMatchObject({ users: [], totalItems: 0 })
  expect(Object.keys(users().usersByUuid)).toEqual(['u2'])
})

it('takes nothing that was asked for by the former user', async () => {
  const { hold, waiting } = heldAnswers()
  serve({ 'GET /api/users': hold, 'GET /api/users-all': hold })
  void users().fetchUsers()
  void users().fetchAllUsers()
  const requests = await waiting(2)
  appBus.emit('auth:logout')
  const after = users()
  for (const { answer } of requests) answer({ member: [user(1)] })
  await settled()
  expect(users()).toEqual(after)
  expect(after).toMatchObject({ allUsersLoading: false, usersByUuid: {} })
})
