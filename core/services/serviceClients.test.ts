import { beforeEach, expect, it, vi } from 'vitest'
import { fakeWire, lostConnection, refuse } from '@/test/wire'
import { captureException } from '../captureException'
import { useAuthStore } from '../session/session'
import {
  authClient,
  backendClient,
  contactsClient,
  createServiceClient,
  replaceTransport,
} from './serviceClients'

vi.mock('../captureException')

const ann = { id: 7, uuid: 'ann', email: 'ann@example.com' }
const bob = { id: 8, uuid: 'bob', email: 'bob@example.com' }
const renewed = { 'GET /api/token/refresh': { token: 'fresh' }, 'GET /api/users/profile': ann }

function answerWith(answers: Record<string, unknown>) {
  const wire = fakeWire({ ...renewed, ...answers })
  replaceTransport(wire.adapter)
  return wire
}

/** Refuses the old token, as a service does once it has run out. */
const forFreshTokenOnly = (request: { headers: { get(name: string): unknown } }) =>
  request.headers.get('Authorization') === 'Bearer fresh' ? 'ok' : refuse(401)

beforeEach(() => {
  vi.mocked(captureException).mockClear()
  useAuthStore.getState().login(ann, 'old')
})

it('renews the session once for all refused requests, and repeats each', async () => {
  const wire = answerWith({ 'GET /a': forFreshTokenOnly, 'POST /b': forFreshTokenOnly })
  const answers = await Promise.all([backendClient.get('/a'), contactsClient.post('/b', { name: 'Bo' })])
  expect(answers.map(answer => answer.data)).toEqual(['ok', 'ok'])
  expect(wire.lines().filter(line => line === 'GET /api/token/refresh')).toHaveLength(1)
  expect(wire.sent.filter(({ line }) => line === 'POST /b')).toMatchObject([
    { token: 'old', body: { name: 'Bo' } },
    { token: 'fresh', body: { name: 'Bo' } },
  ])
})

it('lets 200 requests wait for one refresh', async () => {
  const wire = answerWith({ 'GET /a': 'ok' })
  void useAuthStore.getState().refreshSession()
  await Promise.all(Array.from({ length: 200 }, () => contactsClient.get('/a')))
  const requests = wire.sent.filter(({ line }) => line === 'GET /a')
  expect(requests).toHaveLength(200)
  expect(requests.every(({ token }) => token === 'fresh')).toBe(true)
  expect(wire.sent).toHaveLength(202)
})

it.each([
  [
    'a second time',
    backendClient,
    '/a',
    ['GET /a', 'GET /api/token/refresh', 'GET /api/users/profile', 'GET /a'],
  ],
  ['below the sign-in', authClient, '/api/login/2fa', ['GET /api/login/2fa']],
  ['where retries are off', createServiceClient('', { retries: false }), '/a', ['GET /a']],
])('passes on a 401 that comes %s', async (_, client, path, lines) => {
  const wire = answerWith({ [`GET ${path}`]: refuse(401) })
  await expect(client.get(path)).rejects.toMatchObject({ response: { status: 401 } })
  expect(wire.lines()).toEqual(lines)
})

it('stops renewing the session for a service that refuses fresh tokens too', async () => {
  const client = createServiceClient('')
  const wire = answerWith({ 'GET /a': refuse(401), 'GET /b': forFreshTokenOnly })
  const renewals = () => wire.lines().filter(line => line === 'GET /api/token/refresh').length
  for (let i = 0; i < 10; i++) await expect(client.get('/a')).rejects.toThrow()
  expect(renewals()).toBe(3)

  const time = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 60_000)
  useAuthStore.getState().login(ann, 'old')
  expect((await client.get('/b')).data).toBe('ok')
  expect(renewals()).toBe(4)
  time.mockRestore()
})

it('signs out when the session cannot be renewed, and gives the first refusal', async () => {
  const wire = answerWith({ 'GET /a': refuse(401, 'first'), 'GET /api/token/refresh': refuse(401) })
  await expect(backendClient.get('/a')).rejects.toMatchObject({ response: { data: 'first' } })
  expect(useAuthStore.getState().isLoggedIn).toBe(false)

  await expect(backendClient.get('/a')).rejects.toThrow()
  expect(wire.sent.at(-1)).toMatchObject({ line: 'GET /a', token: undefined })
})

it("never sends one user's request under the next one's name", async () => {
  const answer = Promise.withResolvers<unknown>()
  const wire = answerWith({ 'POST /a': () => answer.promise, 'GET /api/token/refresh': () => answer.promise })
  const sent = backendClient.post('/a', {})
  await vi.waitFor(() => expect(wire.sent).toHaveLength(1))
  void useAuthStore.getState().refreshSession()
  const waiting = backendClient.post('/b', {})
  await vi.waitFor(() => expect(wire.lines()).toContain('GET /api/token/refresh'))

  useAuthStore.getState().login(bob, 'bobs')
  answer.resolve(refuse(401))
  await Promise.allSettled([sent, waiting])
  expect(wire.sent.filter(({ token }) => token === 'bobs')).toEqual([])
  expect(useAuthStore.getState().user).toEqual(bob)
})

it.each([
  [503, '503'],
  [lostConnection, 'network'],
  [404, null],
])('reports a failure with %s as %s', async (failure, status) => {
  answerWith({ 'GET /a': typeof failure === 'number' ? refuse(failure) : failure })
  await expect(contactsClient.get('/a')).rejects.toThrow()
  const reports = vi.mocked(captureException).mock.calls.map(([, context]) => context?.tags)
  expect(reports).toEqual(status ? [{ module: 'http-client', client: 'contacts', status }] : [])
})

it('reports the failure of a repeated request once', async () => {
  answerWith({
    'GET /a': (request: never) => (forFreshTokenOnly(request) === 'ok' ? refuse(500) : refuse(401)),
  })
  await expect(backendClient.get('/a')).rejects.toMatchObject({ response: { status: 500 } })
  expect(captureException).toHaveBeenCalledTimes(1)
})

it('sends partial updates as such', async () => {
  const wire = answerWith({ 'PATCH /a': 'ok' })
  await backendClient.patch('/a', { name: 'Bo' })
  expect(wire.sent[0]).toMatchObject({ body: { name: 'Bo' } })
  expect(wire.sent[0]?.config.headers.getContentType()).toBe('application/merge-patch+json')
})
