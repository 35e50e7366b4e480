import { MOCK_MESSAGES, MOCK_ROOMS } from '../../canned/data/chat.ts'
import type { Directory, Member } from './directory.ts'
import { Files, samplePdf } from './files.ts'
import { afterRecord, byCursor, moveTo, paged, passes, renumber } from './lists.ts'
import type { Realtime } from './realtime.ts'
import { type Body, type Exchange, invalid, notFound, Refusal, type WebServer } from './webServer.ts'

interface Attachment {
  url: string
  name: string
  captions?: string
}

interface Reaction {
  id: string
  userId: string
  reaction: string
  createdAt: string
}

export interface Message {
  id: string
  /** IRI of the room. */
  roomId: string
  userId: string
  message: string
  type: string | null
  extra: unknown
  gif: unknown
  attachments: Attachment[]
  reactions: Reaction[]
  replyTo: Message | null
  isForwarded: boolean
  forwardedFromId: string | null
  forwarderFromUserId: string | null
  createdAt: string
  updatedAt: string | null
}

interface RoomUser {
  '@id': string
  userId: string
  lastReadAt: string | null
  lastReadMessageId: string | null
  unreadCount: number
  manualAssigned: boolean
}

interface Room {
  id: string
  type: string
  name: string | null
  companyId: string
  avatar: string | null
  roomUsers: RoomUser[]
  /** Uuids. */
  departments: string[]
  createdAt: string
  updatedAt: string
}

interface MessagePin {
  id: string
  message: Message
  scope: string
  pinnedByUserId: string
}

interface RoomPin {
  id: number
  user: string
  roomId: string
  position: number
}

let lastId = 0

/** 24 hexadecimal digits that grow with time. */
function newId(time = new Date().toISOString()): string {
  const seconds = Math.floor(Date.parse(time) / 1000)
  return seconds.toString(16).padStart(8, '0') + (++lastId).toString(16).padStart(16, '0')
}

const idIn = (iri: unknown) => String(iri).split('/').at(-1) ?? ''

const newRoomUser = (userId: string, manualAssigned: boolean, unreadCount = 0): RoomUser => ({
  '@id': `/api/room_users/${newId()}`,
  userId,
  lastReadAt: null,
  lastReadMessageId: null,
  unreadCount,
  manualAssigned,
})

/** Rooms and messages of the team. What one member does reaches all others in the room. */
export class Chat {
  readonly rooms: Room[]
  readonly messages: Message[] = []
  readonly #directory: Directory
  readonly #socket: Realtime
  #pins: MessagePin[] = []
  #roomPins: RoomPin[] = []

  constructor(directory: Directory, socket: Realtime) {
    this.#directory = directory
    this.#socket = socket
    this.rooms = MOCK_ROOMS.map(({ id, type, name, companyId, roomUsers, createdAt, updatedAt }) => ({
      id,
      type,
      name,
      companyId,
      avatar: null,
      roomUsers: roomUsers.map(({ userId, unreadCount }) => newRoomUser(userId, true, unreadCount)),
      departments: [],
      createdAt,
      updatedAt,
    }))
    socket.on('typing', (userUuid, payload) => {
      const { roomId, userUuids } = payload as { roomId: string; userUuids?: string[] }
      const others = userUuids ?? this.#members(this.#room(roomId)).filter(user => user !== userUuid)
      socket.send('typing', { roomId, userUuid }, others)
    })
  }

  channel(name: string): Room {
    return this.#only(room => room.name === name)
  }

  /** The direct room of two members. */
  direct(...pair: [Member, Member]): Room {
    const uuids = pair.map(({ uuid }) => uuid)
    return this.#only(room => room.type === 'direct' && sameMembers(this.#members(room), uuids))
  }

  /** A member writes, in a channel by its name or in any room. */
  say(member: Member, room: Room | string, text: string): Message {
    const message = this.#post(member, typeof room === 'string' ? this.channel(room) : room, {
      message: text,
    })
    this.#announce('message_created', message)
    return message
  }

  serve(web: WebServer): void {
    const files = new Files(web, '/api/messages/media')
    this.#seedMessages(files)
    this.#serveRooms(web, files)
    this.#serveMembers(web)
    this.#serveMessages(web)
    this.#serveMessagePins(web)
    this.#serveRoomPins(web)

    web.on('POST /api/media/upload', ({ form }) => files.keep(form.get('file')))
    web.on('GET /api/chat/media/trending', () => [])
    web.on('GET /api/chat/media/search', () => [])
    web.on('GET /api/departments', exchange =>
      paged(exchange, this.#directory.departments.map(this.#department)),
    )
    web.on('GET /api/unread-count', ({ user }) => {
      const counts = this.#visible(user).map(room => this.#roomUser(room, user)?.unreadCount ?? 0)
      return { totalUnreadCount: counts.reduce((sum, count) => sum + count, 0) }
    })
  }

  /** Canned messages under ids as the service gives them, with files that can be opened. */
  #seedMessages(files: Files): void {
    const known = new Map<string, Message>()
    const canned = [...MOCK_MESSAGES.values()].flat()
    for (const message of canned.sort((a, b) => a.createdAt.localeCompare(b.createdAt))) {
      const seeded: Message = {
        ...structuredClone(message),
        id: newId(message.createdAt),
        extra: null,
        gif: null,
        forwardedFromId: null,
        attachments: message.attachments.map(({ name }) => ({ name, url: files.keep(samplePdf(name)).url })),
        replyTo: known.get(message.replyTo?.id ?? '') ?? null,
      }
      known.set(message.id, seeded)
      this.messages.push(seeded)
    }
  }

  #serveRooms(web: WebServer, files: Files): void {
    web.on('GET /api/rooms', exchange => {
      const found = this.#visible(exchange.user).filter(
        ({ id, type }) => passes(exchange.query, 'id', id) && passes(exchange.query, 'type', type),
      )
      found.sort((a, b) => b.updatedAt.localeCompare(a.updatedAt))
      return afterRecord(exchange, found.map(this.#record))
    })
    web.on('POST /api/rooms', ({ user, body: { type, name, usersIds = [] }, afterwards }) => {
      if (type !== 'direct' && !name?.trim()) throw invalid('name', 'This value should not be blank.')
      const users = [...new Set<string>([user.uuid, ...usersIds])]
      const existing = this.rooms.find(
        room => type === 'direct' && room.type === type && sameMembers(this.#members(room), users),
      )
      if (existing) return this.#record(existing)
      const now = new Date().toISOString()
      const room: Room = {
        id: newId(),
        type,
        name: type === 'direct' ? null : name,
        companyId: this.#directory.company.uuid,
        avatar: null,
        roomUsers: users.map(uuid => newRoomUser(uuid, true)),
        departments: [],
        createdAt: now,
        updatedAt: now,
      }
      this.rooms.push(room)
      afterwards(() => this.#tell(room, 'room_created', this.#record(room)))
      return this.#record(room)
    })
    web.on('GET /api/rooms/:id', ({ user, params }) => this.#record(this.#roomFor(user, params.id)))
    const change = (room: Room, changes: Partial<Room>, { afterwards }: Exchange) => {
      Object.assign(room, changes)
      afterwards(() => this.#tell(room, 'room_updated', this.#record(room)))
      return this.#record(room)
    }
    web.on('PATCH /api/rooms/:id', exchange => {
      const { name, avatar } = exchange.body
      const changes = { ...(name !== undefined && { name }), ...(avatar !== undefined && { avatar }) }
      return change(this.#roomFor(exchange.user, exchange.params.id), changes, exchange)
    })
    web.on('POST /api/rooms/:id/avatar', exchange => {
      const avatar = files.keep(exchange.form.get('file')).url
      return change(this.#roomFor(exchange.user, exchange.params.id), { avatar }, exchange)
    })
    web.on('DELETE /api/rooms/:id', ({ user, params, afterwards }) => {
      const room = this.#roomFor(user, params.id)
      const record = this.#record(room)
      const members = this.#members(room)
      this.rooms.splice(this.rooms.indexOf(room), 1)
      afterwards(() => this.#socket.send('room_deleted', record, members))
    })
    web.on('GET /api/rooms/:id/attachments', exchange => {
      const { '@id': iri } = this.#record(this.#roomFor(exchange.user, exchange.params.id))
      const search = exchange.query.get('search')?.toLowerCase() ?? ''
      const attachments = this.messages
        .filter(({ roomId }) => roomId === iri)
        .reverse()
        .flatMap(({ id: messageId, createdAt, attachments }) =>
          attachments.map(attachment => ({ messageId, createdAt, ...attachment })),
        )
      return paged(
        exchange,
        attachments.filter(({ name }) => name.toLowerCase().includes(search)),
      )
    })
  }

  #serveMembers(web: WebServer): void {
    web.on('POST /api/rooms/:id/users/:uuid', ({ user, params, afterwards }) => {
      const room = this.#roomFor(user, params.id)
      const roomUser = this.#join(room, params.uuid!, true)
      const roomId = `/api/rooms/${room.id}`
      afterwards(() => {
        this.#socket.send('room_user_created', { ...roomUser, roomId }, [roomUser.userId])
        this.#tell(room, 'room_updated', this.#record(room))
      })
      return this.#record(room)
    })
    web.on('DELETE /api/rooms/:id/users/:uuid', ({ user, params, afterwards }) => {
      const room = this.#roomFor(user, params.id)
      const leaver = params.uuid!
      room.roomUsers = room.roomUsers.filter(({ userId }) => userId !== leaver)
      afterwards(() => {
        this.#socket.send('room_deleted', this.#record(room), [leaver])
        this.#tell(room, 'room_updated', this.#record(room))
      })
    })
    web.on('POST /api/rooms/:id/departments/:uuid', ({ user, params, afterwards }) => {
      const room = this.#roomFor(user, params.id)
      const department = this.#directory.departments.find(({ uuid }) => uuid === params.uuid)
      if (!department) throw notFound()
      room.departments.push(department.uuid)
      for (const uuid of department.users) this.#join(room, uuid, false)
      afterwards(() => this.#tell(room, 'room_department_created', { roomId: `/api/rooms/${room.id}` }))
      return this.#record(room)
    })
    web.on('DELETE /api/rooms/:id/departments/:uuid', ({ user, params, afterwards }) => {
      const room = this.#roomFor(user, params.id)
      const before = this.#members(room)
      room.departments = room.departments.filter(uuid => uuid !== params.uuid)
      const remaining = this.#directory.departments.filter(({ uuid }) => room.departments.includes(uuid))
      room.roomUsers = room.roomUsers.filter(
        ({ manualAssigned, userId }) =>
          manualAssigned || remaining.some(department => department.users.includes(userId)),
      )
      const payload = { roomId: `/api/rooms/${room.id}` }
      afterwards(() => this.#socket.send('room_department_deleted', payload, before))
    })
    web.on('PATCH /api/room_users/:id', ({ user, params, body: { unreadCount } }) => {
      const mine = this.#visible(user).map(room => ({ room, roomUser: this.#roomUser(room, user) }))
      const found = mine.find(({ roomUser }) => idIn(roomUser?.['@id']) === params.id)
      if (!found?.roomUser) throw notFound()
      const lastReadMessageId = this.#lastMessage(found.room)?.id ?? null
      return Object.assign(found.roomUser, {
        unreadCount,
        ...(unreadCount === 0 && { lastReadAt: new Date().toISOString(), lastReadMessageId }),
      })
    })
  }

  #serveMessages(web: WebServer): void {
    web.on('GET /api/messages', exchange => {
      const room = this.#roomFor(exchange.user, idIn(exchange.query.get('roomId')))
      return byCursor(
        exchange,
        this.messages.filter(({ roomId }) => idIn(roomId) === room.id),
      )
    })
    web.on('GET /api/messages/search', exchange => {
      const { query, user } = exchange
      const words = query.get('search')?.trim().toLowerCase() ?? ''
      const inRoom = query.get('roomId')
      const rooms = this.#visible(user).filter(({ id }) => !inRoom || id === idIn(inRoom))
      const found = this.messages
        .filter(({ message, roomId }) => {
          return message.toLowerCase().includes(words) && rooms.some(({ id }) => id === idIn(roomId))
        })
        .reverse()
      return paged(exchange, found.map(this.#withRoom))
    })
    web.on('POST /api/messages', ({ user, body, afterwards }) => {
      const message = this.#post(user, this.#roomFor(user, idIn(body.roomId)), body)
      afterwards(() => this.#announce('message_created', message))
      return message
    })
    web.on('GET /api/messages/:id', ({ user, params }) => this.#messageFor(user, params.id))
    web.on('DELETE /api/messages/:id', ({ user, params, afterwards }) => {
      const message = this.#messageFor(user, params.id)
      if (message.userId !== user.uuid) throw new Refusal(403, 'You can only delete your own messages.')
      this.messages.splice(this.messages.indexOf(message), 1)
      const room = this.#room(idIn(message.roomId))
      afterwards(() => this.#tell(room, 'message_deleted', { id: message.id }))
    })
    web.on('POST /api/messages/:id/forward', ({ user, params, body, afterwards }) => {
      const { id, userId, message, type, extra, gif, attachments } = this.#messageFor(user, params.id)
      const copy = this.#post(user, this.#roomFor(user, idIn(body.roomId)), {
        message,
        type,
        extra,
        gif,
        attachments,
      })
      Object.assign(copy, { isForwarded: true, forwardedFromId: id, forwarderFromUserId: userId })
      afterwards(() => this.#announce('message_created', copy))
      return copy
    })
    web.on('POST /api/messages/:id/reaction', ({ user, params, body: { reaction }, afterwards }) => {
      const message = this.#messageFor(user, params.id)
      const others = message.reactions.filter(
        given => given.userId !== user.uuid || given.reaction !== reaction,
      )
      const isNew = others.length === message.reactions.length
      const createdAt = new Date().toISOString()
      message.reactions = isNew
        ? [...others, { id: newId(), userId: user.uuid, reaction, createdAt }]
        : others
      message.updatedAt = createdAt
      afterwards(() => this.#announce('message_updated', message))
      // After a removal the service sends them by their ids.
      const byId = Object.fromEntries(message.reactions.map(given => [given.id, given]))
      return { ...message, reactions: isNew ? message.reactions : byId }
    })
  }

  #serveMessagePins(web: WebServer): void {
    const record = ({ id, message, scope, pinnedByUserId }: MessagePin) => ({
      id,
      roomId: message.roomId,
      message,
      scope,
      pinnedByUserId,
    })
    const announce = (event: string, pin: MessagePin) => {
      const room = this.#room(idIn(pin.message.roomId))
      this.#tell(room, event, { ...record(pin), roomId: this.#brief(room) })
    }
    web.on('GET /api/rooms/:id/pinned', exchange => {
      const room = this.#roomFor(exchange.user, exchange.params.id)
      return paged(exchange, this.#pins.filter(pin => idIn(pin.message.roomId) === room.id).map(record))
    })
    web.on('POST /api/messages/:id/pin', ({ user, params, body: { scope = 'all' }, afterwards }) => {
      const pin = {
        id: newId(),
        message: this.#messageFor(user, params.id),
        scope,
        pinnedByUserId: user.uuid,
      }
      this.#pins.push(pin)
      afterwards(() => announce('message_pinned', pin))
      return record(pin)
    })
    web.on('DELETE /api/messages/:id/pin', ({ user, params, query, afterwards }) => {
      const scope = query.get('scope') ?? 'all'
      const pin = this.#pins.find(pin => pin.message.id === params.id && pin.scope === scope)
      if (!pin) throw notFound()
      if (pin.pinnedByUserId !== user.uuid && !user.roles.includes('ROLE_COMPANY_ADMIN')) {
        throw new Refusal(403, {})
      }
      this.#pins = this.#pins.filter(other => other !== pin)
      afterwards(() => announce('message_unpinned', pin))
    })
  }

  #serveRoomPins(web: WebServer): void {
    const mine = (user: Member) => this.#roomPins.filter(pin => pin.user === user.uuid)
    const record = ({ user: _, ...pin }: RoomPin) => pin
    const find = ({ user, params }: Exchange) => {
      const pin = mine(user).find(({ id }) => String(id) === params.id)
      if (!pin) throw notFound()
      return pin
    }
    web.on('GET /api/pinned_rooms', exchange => paged(exchange, mine(exchange.user).map(record)))
    web.on('POST /api/pinned_rooms', ({ user, body: { roomId } }) => {
      const { id } = this.#roomFor(user, roomId)
      const pin = { id: ++lastId, user: user.uuid, roomId: id, position: mine(user).length + 1 }
      this.#roomPins.push(pin)
      return record(pin)
    })
    web.on('DELETE /api/pinned_rooms/:id', exchange => {
      const pin = find(exchange)
      this.#roomPins = this.#roomPins.filter(other => other !== pin)
      renumber(mine(exchange.user))
    })
    web.on('PATCH /api/pinned_rooms/:id/position', exchange => {
      const pin = find(exchange)
      moveTo(mine(exchange.user), pin, exchange.body.position)
      return record(pin)
    })
  }

  #post(sender: Member, room: Room, body: Body): Message {
    const { message = '', type = null, extra = null, gif = null, attachments = [], replyTo } = body
    if (!message && !gif && !extra && attachments.length === 0) {
      throw invalid('message', 'This value should not be blank.')
    }
    const createdAt = new Date().toISOString()
    const posted: Message = {
      id: newId(createdAt),
      roomId: `/api/rooms/${room.id}`,
      userId: sender.uuid,
      message,
      type,
      extra,
      gif,
      attachments,
      reactions: [],
      replyTo: replyTo ? this.#messageFor(sender, idIn(replyTo)) : null,
      isForwarded: false,
      forwardedFromId: null,
      forwarderFromUserId: null,
      createdAt,
      updatedAt: null,
    }
    this.messages.push(posted)
    room.updatedAt = createdAt
    for (const roomUser of room.roomUsers) if (roomUser.userId !== sender.uuid) roomUser.unreadCount++
    return posted
  }

  /** Live messages carry their whole room. */
  #announce(event: string, message: Message): void {
    this.#tell(this.#room(idIn(message.roomId)), event, this.#withRoom(message))
  }

  #tell(room: Room, event: string, payload: unknown): void {
    this.#socket.send(event, payload, this.#members(room))
  }

  readonly #withRoom = (message: Message) => ({
    ...message,
    roomId: this.#brief(this.#room(idIn(message.roomId))),
  })

  #brief(room: Room) {
    const { id, type, name, companyId, createdAt, updatedAt } = room
    return {
      '@id': `/api/rooms/${id}`,
      id,
      type,
      name,
      usersIds: this.#members(room),
      companyId,
      createdAt,
      updatedAt,
    }
  }

  readonly #record = (room: Room) => {
    const last = this.#lastMessage(room)
    const lastMessage = last && {
      message: last.message,
      userId: last.userId,
      createdAt: last.createdAt,
      messageId: last.id,
    }
    const departments = this.#directory.departments.filter(({ uuid }) => room.departments.includes(uuid))
    return {
      ...this.#brief(room),
      avatar: room.avatar,
      roomUsers: room.roomUsers,
      roomDepartments: departments.map(department => ({ departmentId: this.#department(department) })),
      lastMessage,
    }
  }

  readonly #department = ({ id, uuid, name, color, users }: Directory['departments'][number]) => ({
    '@id': `/api/departments/${id}`,
    departmentUuid: uuid,
    name,
    color,
    usersIds: users,
  })

  #lastMessage(room: Room): Message | undefined {
    return this.messages.findLast(({ roomId }) => idIn(roomId) === room.id)
  }

  #members(room: Room): string[] {
    return room.roomUsers.map(({ userId }) => userId)
  }

  #visible(user: Member): Room[] {
    return this.rooms.filter(room => this.#roomUser(room, user))
  }

  #roomUser(room: Room, user: Member): RoomUser | undefined {
    return room.roomUsers.find(({ userId }) => userId === user.uuid)
  }

  #join(room: Room, uuid: string, byHand: boolean): RoomUser {
    const known = room.roomUsers.find(({ userId }) => userId === uuid)
    if (known) return Object.assign(known, { manualAssigned: known.manualAssigned || byHand })
    const roomUser = newRoomUser(uuid, byHand)
    room.roomUsers.push(roomUser)
    return roomUser
  }

  #room(id: string): Room {
    return this.#only(room => room.id === id)
  }

  #only(isIt: (room: Room) => boolean): Room {
    const room = this.rooms.find(isIt)
    if (!room) throw notFound()
    return room
  }

  #roomFor(user: Member, id: string | undefined): Room {
    const room = this.#visible(user).find(room => room.id === id)
    if (!room) throw notFound()
    return room
  }

  #messageFor(user: Member, id: string | undefined): Message {
    const message = this.messages.find(message => message.id === id)
    if (!message) throw notFound()
    this.#roomFor(user, idIn(message.roomId))
    return message
  }
}

const sameMembers = (one: string[], other: string[]) =>
  one.length === other.length && one.every(uuid => other.includes(uuid))
