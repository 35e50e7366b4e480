import { type AxiosAdapter, AxiosError, type InternalAxiosRequestConfig } from 'axios'
import { MOCK_MESSAGES, MOCK_PINS, MOCK_ROOMS } from './data/chat.ts'
import { mockCollection } from './data/collection.ts'
import { MOCK_COMPANY, MOCK_NUMBERS } from './data/company.ts'
import { MOCK_CONTACT_GROUPS, MOCK_CONTACTS, MOCK_TAGS } from './data/contacts.ts'
import { ALL_ITEMS, MOCK_CONVERSATIONS, MOCK_ITEMS } from './data/history.ts'
import { MOCK_NOTES, type MockNote } from './data/notes.ts'
import { MOCK_DEPARTMENTS, MOCK_TEAM, MOCK_TOKENS, MOCK_USER } from './data/team.ts'

interface MockRequest {
  /** What the pattern of the route captured of the path. */
  captured: string[]
  /** All values of a query parameter, by its literal name. */
  values(name: string): string[]
  body: Record<string, unknown>
  form: FormData | null
}

type Answer = (request: MockRequest) => unknown
type Route = [method: 'get' | 'post' | 'patch' | 'delete' | 'any', path: RegExp, answer: Answer]

const nothing = () => ({})
const emptyCollection = () => mockCollection([])

/** A list parameter, whether the client or its serialiser adds the brackets. */
const listed = (request: MockRequest, name: string) => [
  ...request.values(name),
  ...request.values(`${name}[]`),
]

/** Keeps everything when nothing is asked for. */
const wants = (wanted: string[], value: unknown) => wanted.length === 0 || wanted.includes(String(value))

const newestFirst = (a: { createdAt: string }, b: { createdAt: string }) =>
  b.createdAt.localeCompare(a.createdAt)

const digits = (text: string) => text.replace(/\D/g, '')

function conversations(request: MockRequest) {
  const ids = listed(request, 'id')
  // The list parameter search[ownerNumber][] is left alone: the inbox shows both lines.
  const owner = request.values('search[ownerNumber]')
  const peer = request.values('search[peerNumber]')
  return mockCollection(
    MOCK_CONVERSATIONS.filter(
      ({ id, ownerNumber, peerNumber }) =>
        wants(ids, id) && wants(owner, ownerNumber) && wants(peer, peerNumber),
    ),
  )
}

function singleConversation({ captured }: MockRequest) {
  const conversation = MOCK_CONVERSATIONS.find(({ id }) => String(id) === captured[0])
  return conversation ? { ...conversation, updatedAt: conversation.lastEvent.createdAt } : {}
}

function conversationItems(request: MockRequest) {
  const { values } = request
  const limit = (name: string, none: number) => Number(values(`id[${name}]`)[0] ?? none)
  const isInRange = ({ id }: { id: number }) =>
    id < limit('lt', Number.POSITIVE_INFINITY) &&
    id <= limit('lte', Number.POSITIVE_INFINITY) &&
    id > limit('gt', Number.NEGATIVE_INFINITY)
  const inOrder = <T>(newestFirst: T[]) =>
    mockCollection(values('order[id]')[0] === 'asc' ? newestFirst.reverse() : newestFirst)

  const conversation = Number(listed(request, 'search[conversation]')[0])
  if (conversation) {
    const items = MOCK_ITEMS.get(conversation) ?? []
    return inOrder(items.filter(isInRange).sort((a, b) => b.id - a.id))
  }
  const owners = listed(request, 'search[ownerNumber]').map(digits)
  const onlyMissed = values('search[missed]')[0] === 'true'
  const found = ALL_ITEMS.filter(
    item =>
      isInRange(item) &&
      wants(values('search[type][]'), item.type) &&
      wants(values('search[direction][]'), item.direction) &&
      wants(values('search[recordingType][]'), item.recordingType) &&
      wants(owners, item.ownerNumber) &&
      wants(values('search[peerNumber]'), item.peerNumber) &&
      (!onlyMissed || item.missed),
  )
  return inOrder(found.sort(newestFirst))
}

function messages(request: MockRequest) {
  const room = listed(request, 'roomId')[0]?.replace('/api/rooms/', '') ?? ''
  return mockCollection((MOCK_MESSAGES.get(room) ?? []).toSorted(newestFirst))
}

/** Canned messages and those of this session, so that one can react to them and send them on. */
const said = new Map<string, Record<string, unknown>>(
  [...MOCK_MESSAGES.values()].flat().map(message => [message.id, { ...message }]),
)

/** The chat puts this answer in the place of what was typed, so it carries all of it. */
function postedMessage({ body: { replyTo: _, ...body } }: Pick<MockRequest, 'body'>) {
  const message = {
    isForwarded: false,
    ...body,
    id: `m-${Date.now()}`,
    userId: MOCK_USER.uuid,
    attachments: body.attachments ?? [],
    reactions: [],
    createdAt: new Date().toISOString(),
  }
  said.set(message.id, message)
  return message
}

function forwardedMessage({ captured: [id = ''], body: { roomId } }: MockRequest) {
  const { message, attachments, userId } = said.get(id) ?? {}
  const from = { isForwarded: true, forwardedFromId: id, forwarderFromUserId: userId }
  return postedMessage({ body: { message, attachments, roomId, ...from } })
}

/** Takes the user's reaction, or takes it back. */
function reactedMessage({ captured: [id = ''], body: { reaction } }: MockRequest) {
  const message = said.get(id)
  const reactions = (message?.reactions ?? []) as { userId: string; reaction: string }[]
  const others = reactions.filter(given => given.userId !== MOCK_USER.uuid || given.reaction !== reaction)
  const own = { id: `${id}-${reaction}`, userId: MOCK_USER.uuid, reaction }
  const changed = {
    ...message,
    reactions: others.length < reactions.length ? others : [...reactions, own],
    updatedAt: new Date().toISOString(),
  }
  said.set(id, changed)
  return changed
}

/** Rooms of this session: whoever opens one asks for it again. */
const createdRooms = new Map<string, object>()

function createdRoom({ body }: MockRequest) {
  const createdAt = new Date().toISOString()
  const room = { companyId: MOCK_COMPANY.uuid, ...body, id: idOfNow(), createdAt, updatedAt: createdAt }
  createdRooms.set(room.id, room)
  return room
}

/** Later ids are higher; those of the chat have 24 hexadecimal digits. */
const idOfNow = () => Date.now().toString(16).padEnd(24, '0')

const pinnedRoom = ({ body }: MockRequest) => ({ ...body, id: idOfNow(), position: Date.now() })

/** What is known of each note, so that an edited one keeps everything that was not edited. */
const notes = new Map(MOCK_NOTES.map(note => [note.id, note]))

function listNotes(request: MockRequest) {
  const query = request.values('q')[0]?.toLowerCase() ?? ''
  return mockCollection(
    MOCK_NOTES.filter(
      ({ refType, refId, userUuid, title, body }) =>
        wants(listed(request, 'refType'), refType) &&
        wants(listed(request, 'refId'), refId) &&
        wants(request.values('userUuid'), userUuid) &&
        `${title ?? ''} ${body}`.toLowerCase().includes(query),
    ),
  )
}

function saveNote(id: string, known: Partial<MockNote> | undefined, body: Record<string, unknown>) {
  const now = new Date().toISOString()
  const note = {
    refType: 'contact',
    refId: '',
    title: null,
    body: '',
    companyUuid: MOCK_COMPANY.uuid,
    userUuid: MOCK_USER.uuid,
    createdAt: now,
    attachments: [],
    ...known,
    ...body,
    id,
    updatedAt: now,
  }
  notes.set(id, note)
  return note
}

function createNote({ body: { recipients: _, ...body } }: MockRequest) {
  return saveNote(crypto.randomUUID(), undefined, { ...body, refId: String(body.refId ?? '') })
}

const departments = new Map(MOCK_DEPARTMENTS.map(department => [String(department.id), department]))

function saveDepartment(id: string, body: Record<string, unknown>) {
  const fresh = {
    id: Number(id),
    uuid: crypto.randomUUID() as string,
    name: '',
    color: '',
    company: '/api/companies/1',
    users: [],
  }
  const department = { ...fresh, ...departments.get(id), ...body }
  departments.set(id, department)
  return department
}

const changeMembership =
  (isMember: boolean) =>
  ({ captured: [id = '', userId] }: MockRequest) => {
    const uuid = MOCK_TEAM.find(user => String(user.id) === userId)?.uuid ?? ''
    const others = departments.get(id)?.users.filter(user => user !== uuid) ?? []
    return saveDepartment(id, { users: isMember ? [...others, uuid] : others })
  }

function uploadedFile({ form }: MockRequest) {
  const part = form?.get('file')
  const file = part instanceof File ? part : null
  return {
    url: `/api/media/mock-${Date.now()}`,
    name: file?.name ?? 'attachment',
    type: file?.type || 'application/octet-stream',
    size: file?.size ?? 0,
    thumbnailUrl: null,
  }
}

/** Nothing else of the user: whatever comes is laid over them. */
function uploadedAvatar({ form }: MockRequest) {
  const avatarUrl = pictureIn(form?.get('avatar'))
  return avatarUrl ? { avatarUrl } : {}
}

const pictureIn = (part: unknown) => (part instanceof File ? URL.createObjectURL(part) : null)

/** The first route that matches answers. */
const routes: Route[] = [
  ['any', /^\/api\/(login|token\/refresh)$/, () => MOCK_TOKENS],
  ['patch', /^\/api\/users\/profile$/, ({ body }) => ({ ...MOCK_USER, ...body })],
  ['any', /^\/api\/users\/profile$/, () => MOCK_USER],

  ['get', /^\/api\/contacts$/, () => mockCollection(MOCK_CONTACTS)],
  ['any', /^\/api\/contacts-all$/, () => MOCK_CONTACT_GROUPS],
  ['any', /^\/api\/tags$/, () => MOCK_TAGS],
  ['post', /^\/api\/contacts$/, () => MOCK_CONTACTS[0]],
  ['any', /^\/api\/contacts\/(\d+)$/, ({ captured }) => byId(MOCK_CONTACTS, captured[0])],
  ['any', /^\/api\/contact_phone_numbers/, () => contactPhoneNumber(Date.now())],

  ['get', /^\/api\/conversations$/, conversations],
  ['any', /^\/api\/conversations\/unread_count$/, () => ({ totalUnreadCount: unread, unreadByNumber: {} })],
  ['get', /^\/api\/conversations\/(\d+)$/, singleConversation],
  ['any', /^\/api\/conversations\/(\d+|mark_all_read)$/, nothing],
  ['get', /^\/api\/conversation_items$/, conversationItems],
  [
    'get',
    /^\/api\/conversation_items\/(\d+)$/,
    ({ captured }) => ALL_ITEMS.find(item => String(item.id) === captured[0]) ?? {},
  ],
  ['any', /^\/api\/conversation_items/, emptyCollection],

  [
    'get',
    /^\/api\/rooms$/,
    request =>
      mockCollection(
        MOCK_ROOMS.filter(
          ({ id, type }) => wants(listed(request, 'id'), id) && wants(request.values('type'), type),
        ),
      ),
  ],
  ['post', /^\/api\/rooms$/, createdRoom],
  ['post', /^\/api\/pinned_rooms$/, pinnedRoom],
  ['post', /^\/api\/rooms\/.*\/avatar$/, ({ form }) => ({ avatar: pictureIn(form?.get('file')) })],
  [
    'any',
    /^\/api\/rooms\/([^/]+)$/,
    ({ captured: [id = ''] }) => createdRooms.get(id) ?? byId(MOCK_ROOMS, id),
  ],
  ['any', /^\/api\/rooms\/.*\/attachments$/, emptyCollection],
  ['get', /^\/api\/messages$/, messages],
  ['post', /^\/api\/messages$/, postedMessage],
  ['post', /^\/api\/messages\/([^/]+)\/forward$/, forwardedMessage],
  ['post', /^\/api\/messages\/([^/]+)\/reaction$/, reactedMessage],
  ['any', /^\/api\/(messages.*|room_users)$/, emptyCollection],
  ['any', /^\/api\/room_users\//, nothing],
  ['any', /^\/api\/unread-count$/, () => ({ totalUnreadCount: 3 })],
  ['any', /^\/api\/chat\/media/, () => []],

  ['get', /^\/api\/users$/, () => mockCollection(MOCK_TEAM)],
  ['any', /^\/api\/users-all$/, () => mockCollection(MOCK_TEAM)],
  ['any', /^\/api\/users\/.*\/update_numbers$/, nothing],
  ['post', /^\/api\/users\/.*\/upload-avatar$/, uploadedAvatar],
  ['any', /^\/api\/users\//, () => MOCK_TEAM[0]],
  ['get', /^\/api\/departments$/, () => mockCollection([...departments.values()])],
  ['post', /^\/api\/departments$/, ({ body }) => saveDepartment(String(Date.now()), body)],
  ['patch', /^\/api\/departments\/(\d+)$/, ({ captured: [id = ''], body }) => saveDepartment(id, body)],
  ['delete', /^\/api\/departments\/(\d+)$/, ({ captured: [id = ''] }) => void departments.delete(id)],
  ['post', /^\/api\/departments\/(\d+)\/users\/(\d+)$/, changeMembership(true)],
  ['delete', /^\/api\/departments\/(\d+)\/users\/(\d+)$/, changeMembership(false)],
  ['any', /^\/api\/companies-all$/, () => [companyInList]],
  ['any', /^\/api\/companies\//, () => MOCK_COMPANY],
  ['any', /^\/api\/numbers$/, () => mockCollection(numbersInList)],
  [
    'post',
    /^\/api\/numbers\/(\d+)\/cnam$/,
    ({ captured, body }) => ({ ...byId(numbersInList, captured[0]), cnam: body.name }),
  ],
  ['any', /^\/api\/numbers\//, nothing],
  ['post', /^\/api\/user_pins$/, ({ body }) => ({ id: Date.now(), position: MOCK_PINS.length + 1, ...body })],
  ['any', /^\/api\/user_pins(\/unpinned)?$/, () => mockCollection(MOCK_PINS)],
  ['any', /^\/api\/user_pins\//, nothing],
  ['any', /^\/api\/summary-instructions/, () => ({ item: null })],

  ['get', /^\/api\/notes(\/search)?$/, listNotes],
  [
    'get',
    /^\/api\/references\/([^/]+)\/([^/]+)\/notes$/,
    ({ captured: [type, id = ''] }) =>
      mockCollection(
        MOCK_NOTES.filter(note => note.refType === type && note.refId === decodeURIComponent(id)),
      ),
  ],
  ['post', /^\/api\/notes$/, createNote],
  ['patch', /^\/api\/notes\/([^/]+)$/, ({ captured: [id = ''], body }) => saveNote(id, notes.get(id), body)],
  ['post', /^\/api\/media\/upload$/, uploadedFile],

  ['get', /./, emptyCollection],
  ['any', /(?:)/, nothing],
]

const unread = MOCK_CONVERSATIONS.reduce((sum, { unreadCount }) => sum + unreadCount, 0)

const { id, uuid, name, subdomain } = MOCK_COMPANY
const companyInList = { id, uuid, name, subdomain }
const numbersInList = MOCK_NUMBERS.map(({ features: _features, company: _company, ...number }) => number)

const byId = <T extends { id: number | string }>(records: readonly T[], id: string | undefined) =>
  records.find(record => String(record.id) === id) ?? records[0]

const contactPhoneNumber = (id: number) => ({ id, '@id': `/api/contact_phone_numbers/${id}` })

/** Scheme, host and query say nothing: only parameters given apart from the address count. */
function pathOf(url = ''): string {
  return url.replace(/^https?:\/\/[^/]*/i, '').replace(/\?.*$/s, '')
}

function readValues(params: unknown, name: string): string[] {
  if (params instanceof URLSearchParams) return params.getAll(name)
  const value = (params as Record<string, unknown> | undefined)?.[name]
  if (value === undefined || value === null) return []
  return (Array.isArray(value) ? value : [value]).map(String)
}

function readBody(data: unknown): Record<string, unknown> {
  try {
    const body: unknown = typeof data === 'string' ? JSON.parse(data) : null
    return body !== null && typeof body === 'object' ? (body as Record<string, unknown>) : {}
  } catch {
    return {}
  }
}

function answerFrom(config: InternalAxiosRequestConfig): unknown {
  const method = config.method?.toLowerCase() ?? 'get'
  const path = pathOf(config.url)
  for (const [accepted, pattern, answer] of routes) {
    const match = accepted === 'any' || accepted === method ? pattern.exec(path) : null
    if (!match) continue
    return answer({
      captured: match.slice(1),
      values: name => readValues(config.params, name),
      body: readBody(config.data),
      form: config.data instanceof FormData ? config.data : null,
    })
  }
}

/** Answers every request at once from the canned company. Only files cannot be had: there are none. */
export const mockAdapter: AxiosAdapter = async config => {
  const response = { headers: {}, config, request: {} }
  if (config.responseType === 'blob' || config.responseType === 'arraybuffer') {
    throw new AxiosError(
      'Request failed with status code 404',
      AxiosError.ERR_BAD_REQUEST,
      config,
      {},
      {
        ...response,
        data: null,
        status: 404,
        statusText: 'Not Found',
      },
    )
  }
  // Stores keep and change what they get: each answer is a copy.
  return { ...response, data: structuredClone(answerFrom(config)), status: 200, statusText: 'OK' }
}
