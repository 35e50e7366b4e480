import { io, type Socket } from 'socket.io-client'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { PASSWORD } from './directory.ts'
import { type StandInService, startService } from './service.ts'

let service: StandInService
let urls: StandInService['api']
const sockets: Socket[] = []

beforeEach(async () => {
  service = await startService()
  urls = service.api
})
afterEach(async () => {
  for (const socket of sockets.splice(0)) socket.disconnect()
  await service.stop()
})

async function signIn(member: number): Promise<string> {
  const username = service.directory.member(member).email
  const answer = await send('POST', `${urls.backendUrl}/api/login`, null, { username, password: PASSWORD })
  return answer.body.token
}

async function send(method: string, url: string, token: string | null, body?: unknown) {
  const headers = {
    Accept: 'application/ld+json',
    'Content-Type': method === 'PATCH' ? 'application/merge-patch+json' : 'application/json',
    ...(token && { Authorization: `Bearer ${token}` }),
  }
  const response = await fetch(url, { method, headers, body: JSON.stringify(body) })
  const text = await response.text()
  return { status: response.status, body: text && JSON.parse(text) }
}

function connect(url: string, token: string): Socket {
  const socket = io(url, { transports: ['websocket'], auth: { token }, reconnectionDelay: 1 })
  sockets.push(socket)
  return socket
}

// biome-ignore lint/suspicious/noExplicitAny: each test knows what it waits for
const next = (socket: Socket, event: string) => new Promise<any>(resolve => socket.once(event, resolve))

describe('a session', () => {
  it('is renewed with a token that has run out, and only by its holder', async () => {
    const token = await signIn(1)
    service.sessions.expireAll()
    expect((await send('GET', `${urls.backendUrl}/api/users/profile`, token)).status).toBe(401)

    const renewed = await send('GET', `${urls.backendUrl}/api/token/refresh`, token)
    expect((await send('GET', `${urls.notesUrl}/api/notes`, renewed.body.token)).status).toBe(200)
    expect((await send('GET', `${urls.backendUrl}/api/token/refresh`, 'made up')).status).toBe(401)
  })

  it('opens no socket with a token that has run out', async () => {
    const token = await signIn(1)
    service.sessions.expireAll()
    const refusal = await next(connect(urls.chatWsUrl, token), 'connect_error')
    expect(refusal.message).toBe('jwt expired')
    expect(service.sockets.chat.opened).toBe(0)
  })
})

describe('what one member does reaches the others', () => {
  it('in a chat room, but nobody outside it', async () => {
    const [dana, marcus, priya] = await Promise.all([1, 2, 3].map(signIn))
    const [sees, isOutside] = [connect(urls.chatWsUrl, marcus!), connect(urls.chatWsUrl, priya!)]
    await service.sockets.chat.until(({ connections }) => connections.length === 2)
    const outside: unknown[] = []
    isOutside.onAny((...event) => outside.push(event))

    const { id } = service.chat.channel('sales')
    const seen = next(sees, 'message_created')
    await send('POST', `${urls.chatApiUrl}/api/messages`, dana!, {
      roomId: `/api/rooms/${id}`,
      message: 'Hi',
    })
    expect(await seen).toMatchObject({ message: 'Hi', roomId: { id, name: 'sales' } })

    // Her next event is her first.
    const general = next(isOutside, 'message_created')
    service.chat.say(service.directory.member(1), 'general', 'All')
    await general
    expect(outside).toHaveLength(1)
  })

  it('on a shared line: a sent text comes back to all of its users with its delivery', async () => {
    const [dana, marcus] = await Promise.all([1, 2].map(signIn))
    const socket = connect(urls.historyWsUrl, marcus!)
    await next(socket, 'connect')
    const [sms, status] = [next(socket, 'newSms'), next(socket, 'smsStatus')]
    const body = { from: '+14155550100', to: '+15105550112', text: 'On its way' }
    const { messageId } = (await send('POST', `${urls.cdrHandlerUrl}/send-sms-telnyx`, dana!, body)).body
    expect((await sms).item).toMatchObject({ externalId: messageId, message: 'On its way' })
    expect(await status).toMatchObject({ externalId: messageId, status: 'delivered' })

    const list = await send('GET', `${urls.historyUrl}/api/conversations`, marcus!)
    expect(list.body['hydra:member'][0]).toMatchObject({ id: 9001, lastEvent: { message: 'On its way' } })
  })
})

it('gives each new contact numbers of its own, the main one first', async () => {
  const token = await signIn(1)
  const add = (path: string, body: object) => send('POST', urls.contactsUrl + path, token, body)
  const [ann, ben] = [
    await add('/api/contacts', { firstName: 'Ann' }),
    await add('/api/contacts', { firstName: 'Ben' }),
  ]
  const contact = `/api/contacts/${ann.body.id}`
  await add('/api/contact_phone_numbers', { phoneNumber: '12025550123', contact })
  await add('/api/contact_phone_numbers', { phoneNumber: '12025550124', contact, isPrimary: true })
  const numbersOf = async ({ body }: Awaited<ReturnType<typeof add>>) =>
    (await send('GET', `${urls.contactsUrl}/api/contacts/${body.id}`, token)).body.phoneNumbers
  expect(await numbersOf(ann!)).toMatchObject([
    { phoneNumber: '12025550124' },
    { phoneNumber: '12025550123' },
  ])
  expect(await numbersOf(ben!)).toEqual([])
})

it('shows a note to its author and those whom it is for alone', async () => {
  const [first, second, third, fourth] = await Promise.all([1, 2, 3, 4].map(signIn))
  const { members, numbers } = service.directory
  const recipients = [
    { target: 'user', userUuid: members[1]!.uuid },
    { target: 'number', phoneNumber: numbers[1]!.number },
  ]
  const note = { refType: 'general', refId: 'x', body: 'Between us', recipients }
  await send('POST', `${urls.notesUrl}/api/notes`, first!, note)
  const seen = async (token: string) =>
    (await send('GET', `${urls.notesUrl}/api/notes?refId=x`, token)).body.totalItems
  // The third works with that number.
  expect(await Promise.all([first!, second!, third!, fourth!].map(seen))).toEqual([1, 1, 1, 0])
})

it('lists a subtask among the tasks of its assignee, and not beside its parent on the board', async () => {
  const [dana, priya] = await Promise.all([1, 3].map(signIn))
  const { id: parentId, workspaceId } = service.tasks.tasks[0]!
  const { uuid } = service.directory.member(3)
  const task = { title: 'Ask for dates', workspaceId, parentId, assignees: [uuid] }
  await send('POST', `${urls.tasksUrl}/api/tasks`, dana!, task)
  const titles = async (query: string) => {
    const url = `${urls.tasksUrl}/api/tasks?workspace=${workspaceId}&assignees.userUuid=${uuid}&${query}`
    return (await send('GET', url, priya!)).body.member.map(({ title }: { title: string }) => title)
  }
  expect(await titles('pagination=false')).toContain(task.title)
  expect(await titles('page=1&itemsPerPage=30')).not.toContain(task.title)
})

describe('a test decides', () => {
  it('that an answer comes after the event it caused', async () => {
    const token = await signIn(1)
    const socket = connect(urls.notifierWsUrl, token)
    await next(socket, 'connect')
    const order: string[] = []
    const seen = next(socket, 'note.created').then(() => order.push('event'))
    const held = service.traffic.hold('POST /api/notes')
    const note = { refType: 'general', refId: 'x', body: 'First' }
    const answered = send('POST', `${urls.notesUrl}/api/notes`, token, note).then(() => order.push('answer'))
    await held.ready
    await seen
    held.release()
    await answered
    expect(order).toEqual(['event', 'answer'])
  })

  it('that the next request fails, and only that one', async () => {
    const token = await signIn(1)
    const url = `${urls.contactsUrl}/api/contacts/3`
    service.traffic.refuse('GET /api/contacts/:id', 503, { detail: 'Later' })
    service.traffic.drop('GET /api/contacts/:id')
    expect(await send('GET', url, token)).toEqual({ status: 503, body: { detail: 'Later' } })
    await expect(send('GET', url, token)).rejects.toThrow()
    expect((await send('GET', url, token)).body.firstName).toBe('Ingrid')
    expect(service.traffic.to('GET /api/contacts/:id')).toHaveLength(3)
  })
})

it('leads through a long list from record to record, each once', async () => {
  const token = await signIn(1)
  const ids: number[] = []
  let path = '/api/conversation_items?order[id]=desc&itemsPerPage=20'
  while (path) {
    const { body } = await send('GET', urls.historyUrl + path, token)
    ids.push(...body['hydra:member'].map((item: { id: number }) => item.id))
    path = body['hydra:view']['hydra:next']
  }
  expect(ids).toHaveLength(service.history.items.length)
  expect(ids).toEqual([...new Set(ids)].sort((a, b) => b - a))
})

it.each([
  ['bytes=0-3', 206, 'RIFF'],
  ['bytes=8-11', 206, 'WAVE'],
  ['bytes=99999999-', 416, ''],
])('hands out a recording in ranges: %s', async (range, status, text) => {
  const { recordingPath } = service.history.items.find(item => item.recordingType === 'recording')!
  const url = `${urls.fsStorageUrl}/media/public/recordings/${recordingPath}`
  const response = await fetch(url, { headers: { Range: range } })
  expect([response.status, await response.text()]).toEqual([status, text])
})
