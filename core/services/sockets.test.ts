import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { Server, type Socket } from 'socket.io'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { captureException } from '../captureException'
import { onReturn } from './onReturn'
import { realtimeClient } from './realtimeClient'

vi.mock('../captureException')

let server: Server
let url: string
/** The tokens of all handshakes, refused ones too. */
let handshakes: string[]
let refused: string[]

type Client = ReturnType<typeof realtimeClient<Record<string, unknown>>>
const clients: Client[] = []

function client(name: 'history' | 'chat' | 'notifier', events?: string[]): Client {
  const keepsConnection = name === 'chat'
  const made = realtimeClient({
    name,
    label: `[${name}]`,
    url,
    events,
    keepsConnection,
    reportsListenerErrors: true,
  })
  clients.push(made)
  return made
}

const connections = () => [...server.sockets.sockets.values()]
const eventually = (check: () => void) => vi.waitFor(check, 20_000)
const connected = (one: Client) => eventually(() => expect(one.isConnected()).toBe(true))

vi.setConfig({ testTimeout: 30_000 })

beforeEach(async () => {
  handshakes = []
  refused = []
  for (const method of ['info', 'warn', 'error'] as const)
    vi.spyOn(console, method).mockImplementation(() => {})
  vi.mocked(captureException).mockClear()
  const http = createServer()
  server = new Server(http)
  server.use((socket: Socket, next) => {
    const { token } = socket.handshake.auth
    handshakes.push(token)
    next(refused.includes(token) ? new Error('jwt expired') : undefined)
  })
  await new Promise<void>(resolve => http.listen(0, '127.0.0.1', resolve))
  url = `http://127.0.0.1:${(http.address() as AddressInfo).port}`
})

afterEach(async () => {
  for (const one of clients.splice(0)) one.disconnect()
  await server.close()
})

it('replaces the connection for a new token and keeps the listeners', async () => {
  const history = client('history', ['newSms'])
  const seen: unknown[] = []
  history.on('newSms', payload => seen.push(payload))
  history.on('other', payload => seen.push(payload))
  history.connect('one')
  history.connect('one')
  await connected(history)
  history.connect('two')
  await connected(history)
  expect(handshakes).toEqual(['one', 'two'])

  server.emit('other', 0)
  server.emit('newSms', 1)
  await eventually(() => expect(seen).toEqual([1]))
  expect(connections()).toHaveLength(1)
})

it('keeps the chat connection for a new token and sends it at the next handshake', async () => {
  const chat = client('chat')
  const states: boolean[] = []
  chat.onConnectionChange(isConnected => states.push(isConnected))
  chat.connect('one')
  await connected(chat)
  chat.connect('two')
  expect(handshakes).toEqual(['one'])

  for (const connection of connections()) connection.conn.close()
  await eventually(() => expect(handshakes).toEqual(['one', 'two']))
  await connected(chat)
  expect(states).toEqual([false, true, false, true])
})

it('asks for one connection only when the token changes during its handshake', async () => {
  const entry = Promise.withResolvers<void>()
  server.use((_, next) => void entry.promise.then(() => next()))
  const heard = vi.fn()
  server.on('connection', socket => socket.on('after', heard))
  const chat = client('chat')
  chat.connect('one')
  await eventually(() => expect(handshakes).toEqual(['one']))
  chat.connect('two')
  entry.resolve()
  await connected(chat)
  // Comes behind whatever the client has sent before.
  chat.getSocket()?.emit('after')
  await eventually(() => expect(heard).toHaveBeenCalled())
  expect(handshakes).toEqual(['one'])
  expect(connections()).toHaveLength(1)
})

it('comes back after the service closed the connection, but not after disconnect()', async () => {
  const staying = client('notifier')
  const leaving = client('history')
  staying.connect('staying')
  await connected(staying)
  leaving.connect('leaving')
  await connected(leaving)
  leaving.onConnectionChange(isConnected => isConnected || leaving.disconnect())
  server.disconnectSockets()
  await eventually(() => expect(handshakes).toEqual(['staying', 'leaving', 'staying']))
})

it('tells once for each token that it is refused, and reports the third failure in a row', async () => {
  refused = ['old', 'stale']
  const chat = client('chat')
  const renew = vi.fn()
  chat.onAuthError(renew)
  for (let attempt = 1; attempt <= 5; attempt++) {
    chat.connect('old')
    await eventually(() => expect(handshakes.length).toBeGreaterThanOrEqual(attempt))
  }
  expect(renew).toHaveBeenCalledTimes(1)
  expect(captureException).toHaveBeenCalledTimes(1)

  chat.connect('stale')
  await eventually(() => expect(renew).toHaveBeenCalledTimes(2))
  chat.connect('fresh')
  await connected(chat)
})

it('tries again by itself after a refusal', async () => {
  refused = ['token']
  const notifier = client('notifier')
  notifier.connect('token')
  await eventually(() => expect(handshakes).toHaveLength(1))
  refused = []
  await connected(notifier)
})

it.each([
  ['says nothing of a return when it connects at once', 0],
  ['counts as back when the first attempt has failed: what came meanwhile was missed', 1],
])('%s', async (_, failures) => {
  refused = failures ? ['token'] : []
  const chat = client('chat')
  const back = vi.fn()
  onReturn(chat, back)
  chat.connect('token')
  await eventually(() => expect(handshakes).toHaveLength(1))
  refused = []
  await connected(chat)
  expect(back).toHaveBeenCalledTimes(failures)
})

it('a listener that throws stops no other', async () => {
  const history = client('history')
  const next = vi.fn()
  history.on('newSms', () => {
    throw new Error('broken')
  })
  history.on('newSms', next)
  history.deliver('newSms', 1)
  expect(next).toHaveBeenCalledWith(1)
  expect(captureException).toHaveBeenCalledTimes(1)
})

it('ends one listening of two with the same function', async () => {
  const one = client('notifier')
  const heard = vi.fn()
  const end = one.on('news', heard)
  one.on('news', heard)
  end()
  one.deliver('news', 1)
  expect(heard).toHaveBeenCalledTimes(1)
})
