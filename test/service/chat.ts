/*
 * Holds the rooms and messages of the chat in memory and gives the route handlers their shared
 * lookups, checks and live events. The constructor copies the canned rooms and adds those of the
 * departments; serve then seeds the messages and registers the routes, which work on the same two
 * lists. A new message goes through post, which stores it and raises the unread counts, and then
 * through announce and tell, which send it to the members of its room. The lookups only, roomFor
 * and messageFor throw when they find nothing, so their callers need no check.
 */
import { MOCK_MESSAGES, MOCK_ROOMS } from '../../canned/data/chat.ts'
import { catalogueMessages } from './catalogueChannel.ts'
import { serveGifs } from './chatGifs.ts'
import { serveMessagePins, serveMessages } from './chatMessages.ts'
import {
  blankMessage,
  idIn,
  type Message,
  newId,
  newRoomUser,
  noQuote,
  quoteOf,
  type Room,
  type RoomUser,
  sameMembers,
} from './chatRecords.ts'
import { followDepartments, newRoom, serveRoomMembers, serveRoomPins, serveRooms } from './chatRooms.ts'
import { deliveriesMessages } from './deliveriesChannel.ts'
import type { Directory, Member } from './directory.ts'
import { Files, samplePdf } from './files.ts'
import type { History } from './history.ts'
import { paged } from './lists.ts'
import type { Realtime } from './realtime.ts'
import { type SharedMessage, showroomMessages } from './showroomChannel.ts'
import { type Body, invalid, notFound, type WebServer } from './webServer.ts'

/** Rooms and messages of the team. What one member does reaches all others in the room. */
export class Chat {
  readonly rooms: Room[]
  /**
   * Kept in the order of pushing, not sorted by createdAt. lastMessage relies on this: the last
   * entry of a room counts as its newest.
   */
  readonly messages: Message[] = []
  readonly directory: Directory
  readonly socket: Realtime
  readonly #history: History

  constructor(directory: Directory, history: History, socket: Realtime) {
    this.directory = directory
    this.#history = history
    this.socket = socket
    // Canned members count as added by hand, so followDepartments does not take them out again for
    // belonging to no department.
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
    // Must come after the fields above are set, since it reads the directory, adds to the rooms
    // and sends over the socket. The same function then runs again whenever the directory reports
    // a change.
    followDepartments(this)
    directory.onDepartments = () => followDepartments(this)
    socket.on('typing', (userUuid, payload) => {
      const { roomId, userUuids } = payload as { roomId: string; userUuids?: string[] }
      // A list of receivers in the payload wins. Only without one is the room looked up, and then
      // the typist is left out.
      const others = userUuids ?? this.members(this.room(roomId)).filter(user => user !== userUuid)
      socket.send('typing', { roomId, userUuid }, others)
    })
  }

  channel(name: string): Room {
    return this.only(room => room.name === name)
  }

  /** The direct room of two members. */
  direct(...pair: [Member, Member]): Room {
    const uuids = pair.map(({ uuid }) => uuid)
    return this.only(room => room.type === 'direct' && sameMembers(this.members(room), uuids))
  }

  /** A member writes, in a channel by its name or in any room. */
  say(member: Member, room: Room | string, text: string): Message {
    // Goes through post, so the same rules hold as for a message sent over the web. The event goes
    // out at once, as there is no exchange to wait for.
    const message = this.post(member, typeof room === 'string' ? this.channel(room) : room, {
      message: text,
    })
    this.announce('message_created', message)
    return message
  }

  /** A member types in a room, for the others to see. */
  type({ uuid }: Member, room: Room): void {
    const others = this.members(room).filter(user => user !== uuid)
    this.socket.send('typing', { roomId: room.id, userUuid: uuid }, others)
  }

  /** Channels with everybody in them. */
  addChannels(names: readonly string[]): void {
    for (const name of names) {
      const room = newRoom(this, {
        type: 'public',
        name,
        users: this.directory.members.map(({ uuid }) => uuid),
      })
      this.tell(room, 'room_created', this.record(room))
    }
  }

  serve(web: WebServer): void {
    // Has to exist before the seeding, because canned attachments get their urls by being kept
    // here.
    const files = new Files(web, '/api/messages/media')
    this.#seedMessages(files)
    this.#seedDeliveries()
    this.#seedFiles(files, 'catalogue', catalogueMessages())
    this.#seedFiles(files, 'showroom', showroomMessages(this.#history))
    serveRooms(web, this, files)
    serveRoomMembers(web, this)
    serveRoomPins(web, this)
    serveMessages(web, this)
    serveMessagePins(web, this)

    web.on('POST /api/media/upload', ({ form }) => files.keep(form.get('file')))
    serveGifs(web)
    web.on('GET /api/departments', exchange =>
      paged(exchange, this.directory.departments.map(this.department)),
    )
    web.on('GET /api/unread-count', ({ user }) => {
      // Counts only rooms the user belongs to; unread counts of 2, 0 and 3 give 5.
      const counts = this.visible(user).map(room => this.roomUser(room, user)?.unreadCount ?? 0)
      return { totalUnreadCount: counts.reduce((sum, count) => sum + count, 0) }
    })
  }

  /** Canned messages under ids as the service gives them, with files that can be opened. */
  #seedMessages(files: Files): void {
    // Maps the canned id of a message to its seeded copy, so that a reply can quote it under the
    // new id.
    const known = new Map<string, Message>()
    const canned = [...MOCK_MESSAGES.values()].flat()
    // Oldest first, so that an answered message is already in the map when its reply comes up. A
    // reply whose target is not there yet gets no quote.
    for (const message of canned.sort((a, b) => a.createdAt.localeCompare(b.createdAt))) {
      // The clone keeps later changes, such as reactions, out of the canned data. The fields after
      // it replace what the clone brought along.
      const seeded: Message = {
        ...structuredClone(message),
        id: newId(message.createdAt),
        extra: null,
        gif: null,
        forwardedFromId: null,
        attachments: message.attachments.map(({ name }) => ({ name, url: files.keep(samplePdf(name)).url })),
        ...(known.has(message.replyTo?.id ?? '') ? quoteOf(known.get(message.replyTo!.id)!) : noQuote),
      }
      known.set(message.id, seeded)
      this.messages.push(seeded)
    }
  }

  /**
   * Gives the room the age of its messages: createdAt also goes into the id, and updatedAt decides
   * its place in the room list.
   */
  #seedChannel(name: string, createdAt: string, updatedAt: string): Room {
    const room: Room = {
      id: newId(createdAt),
      type: 'public',
      name,
      companyId: this.directory.company.uuid,
      avatar: null,
      roomUsers: this.directory.members.map(({ uuid }) => newRoomUser(uuid, true)),
      departments: [],
      createdAt,
      updatedAt,
    }
    this.rooms.push(room)
    return room
  }

  /** A channel that goes back for weeks. */
  #seedDeliveries(): void {
    const told = deliveriesMessages()
    // Takes the first and last entries as the time span, so the list must be oldest first and may
    // not be empty.
    const room = this.#seedChannel('deliveries', told[0]!.createdAt, told.at(-1)!.createdAt)
    for (const { isReply, ...message } of told) {
      // A reply answers the entry just before it. This works because each message is pushed before
      // the next one is built.
      const quote = isReply ? quoteOf(this.messages.at(-1)!) : noQuote
      // The order of the spreads matters: the blank fields come first, and the quote last, so that
      // it replaces the empty one.
      this.messages.push({ ...blankMessage(room.id, message.createdAt), ...message, ...quote })
    }
  }

  /** A channel with files of every kind. */
  #seedFiles(files: Files, name: string, told: readonly SharedMessage[]): void {
    const room = this.#seedChannel(name, told[0]!.createdAt, told.at(-1)!.createdAt)
    for (const { files: sent, shared, ...message } of told) {
      this.messages.push({
        ...blankMessage(room.id, message.createdAt),
        ...message,
        ...(shared && { type: 'ConversationItem', extra: { ConversationItem: shared } }),
        attachments: sent.map(({ file, captions }) => ({
          url: files.keep(file).url,
          name: file.name,
          ...(captions && { captions }),
        })),
      })
    }
  }

  /**
   * Stores the message but tells nobody. Callers announce it themselves, which lets forwarding set
   * more fields first.
   */
  post(sender: Member, room: Room, body: Body): Message {
    // These defaults fill in for missing fields only; a null that is sent stays null.
    const { message = '', type = null, extra = null, gif = null, attachments = [], replyTo } = body
    // An empty text passes if there is a GIF, an extra or at least one attachment.
    if (!message && !gif && !extra && attachments.length === 0) {
      throw invalid('message', 'This value should not be blank.')
    }
    const createdAt = new Date().toISOString()
    // A quoted message must be visible to the sender. If it is not, messageFor throws here, before
    // the list, the room or any count has changed.
    const posted: Message = {
      ...blankMessage(room.id, createdAt),
      userId: sender.uuid,
      message,
      type,
      extra,
      gif,
      attachments,
      ...(replyTo && quoteOf(this.messageFor(sender, idIn(replyTo)))),
    }
    this.messages.push(posted)
    room.updatedAt = createdAt
    // The sender's own count stays as it was: in a room of three, two counts go up by one.
    for (const roomUser of room.roomUsers) if (roomUser.userId !== sender.uuid) roomUser.unreadCount++
    return posted
  }

  /** Live messages carry their whole room. */
  announce(event: string, message: Message): void {
    this.tell(this.room(idIn(message.roomId)), event, this.withRoom(message))
  }

  tell(room: Room, event: string, payload: unknown): void {
    // Receivers are read at the moment of the call, so whoever has left the room by then gets
    // nothing and needs a separate event.
    this.socket.send(event, payload, this.members(room))
  }

  /**
   * An arrow function in a field, so that it can be handed to map without losing its this. The
   * same goes for record and department.
   */
  readonly withRoom = (message: Message) => ({
    ...message,
    roomId: this.brief(this.room(idIn(message.roomId))),
  })

  brief(room: Room) {
    const { id, type, name, companyId, createdAt, updatedAt } = room
    return {
      '@id': `/api/rooms/${id}`,
      id,
      type,
      name,
      usersIds: this.members(room),
      companyId,
      createdAt,
      updatedAt,
    }
  }

  readonly record = (room: Room) => {
    const last = this.lastMessage(room)
    // Stays undefined in a room without messages, and JSON then leaves the key out.
    const lastMessage = last && {
      message: last.message,
      userId: last.userId,
      createdAt: last.createdAt,
      messageId: last.id,
    }
    // Filtering the directory gives its order, and skips uuids that it no longer knows.
    const departments = this.directory.departments.filter(({ uuid }) => room.departments.includes(uuid))
    return {
      ...this.brief(room),
      avatar: room.avatar,
      roomUsers: room.roomUsers,
      roomDepartments: departments.map(department => ({ departmentId: this.department(department) })),
      lastMessage,
    }
  }

  readonly department = ({ id, uuid, name, color, users }: Directory['departments'][number]) => ({
    '@id': `/api/departments/${id}`,
    departmentUuid: uuid,
    name,
    color,
    usersIds: users,
  })

  lastMessage(room: Room): Message | undefined {
    return this.messages.findLast(({ roomId }) => idIn(roomId) === room.id)
  }

  members(room: Room): string[] {
    return room.roomUsers.map(({ userId }) => userId)
  }

  visible(user: Member): Room[] {
    // Belonging to a room is what makes it visible; its type plays no part.
    return this.rooms.filter(room => this.roomUser(room, user))
  }

  roomUser(room: Room, user: Member): RoomUser | undefined {
    return room.roomUsers.find(({ userId }) => userId === user.uuid)
  }

  join(room: Room, uuid: string, byHand: boolean): RoomUser {
    const known = room.roomUsers.find(({ userId }) => userId === uuid)
    // Joining twice makes no second entry. By hand outweighs by department: the flag can turn from
    // false to true here, but not back.
    if (known) return Object.assign(known, { manualAssigned: known.manualAssigned || byHand })
    const roomUser = newRoomUser(uuid, byHand)
    room.roomUsers.push(roomUser)
    return roomUser
  }

  room(id: string): Room {
    return this.only(room => room.id === id)
  }

  only(isIt: (room: Room) => boolean): Room {
    const room = this.rooms.find(isIt)
    if (!room) throw notFound()
    return room
  }

  roomFor(user: Member, id: string | undefined): Room {
    // Searches only the user's own rooms, so a room of others gives the same answer as one that
    // does not exist.
    const room = this.visible(user).find(room => room.id === id)
    if (!room) throw notFound()
    return room
  }

  messageFor(user: Member, id: string | undefined): Message {
    const message = this.messages.find(message => message.id === id)
    if (!message) throw notFound()
    // Called only for its throw: a message in a room that the user is not in counts as not found.
    this.roomFor(user, idIn(message.roomId))
    return message
  }
}
