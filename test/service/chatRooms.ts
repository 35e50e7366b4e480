/*
 * Keeps rooms in step with the departments of the directory and registers the routes for rooms,
 * their members and each user's pinned rooms. Two sources put people in a room: by hand, or
 * through a department; manualAssigned tells them apart and decides who stays when a department
 * goes. Handlers change the room at once and leave the live events to afterwards.
 * followDepartments, which runs outside any request, sends its events directly.
 */
import type { Chat } from './chat.ts'
import { idIn, newId, newRoomUser, type Room, sameMembers } from './chatRecords.ts'
import type { Member } from './directory.ts'
import type { Files } from './files.ts'
import { afterRecord, moveTo, paged, passes, renumber } from './lists.ts'
import { type Exchange, invalid, notFound, type WebServer } from './webServer.ts'

interface RoomPin {
  id: string
  user: string
  roomId: string
  position: number
}

interface NewRoom {
  type: string
  name: string | null
  /** Uuids of those who belong to it by hand. */
  users: string[]
  departments?: string[]
}

/**
 * Puts the room in the list but tells nobody. All its first users count as added by hand.
 */
export function newRoom(chat: Chat, { type, name, users, departments = [] }: NewRoom): Room {
  const now = new Date().toISOString()
  const room: Room = {
    id: newId(),
    type,
    name,
    companyId: chat.directory.company.uuid,
    avatar: null,
    roomUsers: users.map(uuid => newRoomUser(uuid, true)),
    departments,
    createdAt: now,
    updatedAt: now,
  }
  chat.rooms.push(room)
  return room
}

/** Every department has a room, which goes with it; and rooms hold whom their departments hold. */
export function followDepartments(chat: Chat): void {
  const { departments } = chat.directory
  // Goes through a copy, because removeRoom takes entries out of the list and the loop would then
  // skip the next room.
  for (const room of [...chat.rooms]) {
    const gone = room.departments.filter(uuid => !departments.some(department => department.uuid === uuid))
    // The second pair of brackets sends the event right away. Rooms of other types live on and
    // only forget the department.
    if (room.type === 'department' && gone.length > 0) removeRoom(chat, room)()
    else room.departments = room.departments.filter(uuid => !gone.includes(uuid))
  }
  for (const { uuid, name } of departments) {
    // Looked up by uuid, so a renamed department keeps its room with all the messages, and only
    // the name changes below.
    const known = chat.rooms.find(room => room.type === 'department' && room.departments.includes(uuid))
    // Starts out empty: followPeople fills it below, with people who do not count as added by
    // hand.
    const room = known ?? newRoom(chat, { type: 'department', name, users: [], departments: [uuid] })
    if (room.name !== name) {
      room.name = name
      chat.tell(room, 'room_updated', chat.record(room))
    }
  }
  // Comes last, when every department has its room and the lists hold no departments that are
  // gone.
  for (const room of chat.rooms) followPeople(chat, room)
}

function followPeople(chat: Chat, room: Room): void {
  const departments = chat.directory.departments.filter(({ uuid }) => room.departments.includes(uuid))
  // A set, since one person may be in two departments of the same room.
  const people = new Set(departments.flatMap(({ users }) => users))
  // Taken before anybody joins, and as a separate array, so the joins below do not change it.
  const before = chat.members(room)
  const joined = [...people].filter(uuid => !before.includes(uuid)).map(uuid => chat.join(room, uuid, false))
  // Goes only by the departments, so whoever was added by hand stays. Those who have just joined
  // are in people and stay too.
  const left = room.roomUsers.filter(({ userId, manualAssigned }) => !manualAssigned && !people.has(userId))
  room.roomUsers = room.roomUsers.filter(roomUser => !left.includes(roomUser))
  for (const roomUser of joined) {
    chat.socket.send('room_user_created', { ...roomUser, roomId: `/api/rooms/${room.id}` }, [roomUser.userId])
  }
  for (const department of left.length > 0 ? departments : []) {
    const users = left.map(({ userId }) => userId)
    // Those who left no longer get the room's own events, so they are told here, once for each
    // department the room still has.
    chat.socket.send('department_user_deleted', chat.department(department), users)
  }
  // Without this check, every change in the directory would send an update for every room.
  if (joined.length + left.length > 0) chat.tell(room, 'room_updated', chat.record(room))
}

/** Gives what is left to do: to tell its members. */
function removeRoom(chat: Chat, room: Room): () => void {
  // Record and members are read at the removal, so the event names those who belonged to the room
  // then, even when it is sent later.
  const record = chat.record(room)
  const members = chat.members(room)
  chat.rooms.splice(chat.rooms.indexOf(room), 1)
  return () => chat.socket.send('room_deleted', record, members)
}

export function serveRooms(web: WebServer, chat: Chat, files: Files): void {
  web.on('GET /api/rooms', exchange => {
    const found = chat
      .visible(exchange.user)
      .filter(({ id, type }) => passes(exchange.query, 'id', id) && passes(exchange.query, 'type', type))
    // The room with the latest message or other activity comes first. The filter made a new array,
    // so the chat's own order stays.
    found.sort((a, b) => b.updatedAt.localeCompare(a.updatedAt))
    return afterRecord(exchange, found.map(chat.record))
  })
  web.on('POST /api/rooms', ({ user, body: { type, name, usersIds = [] }, afterwards }) => {
    if (type !== 'direct' && !name?.trim()) throw invalid('name', 'This value should not be blank.')
    // The creator always belongs to the room and comes first; a sent list that names them again
    // adds nothing: b and a, sent by a, give a, b.
    const users = [...new Set<string>([user.uuid, ...usersIds])]
    // Two people share one direct room. Asking for it again gives the existing one, and no event
    // goes out.
    const existing = chat.rooms.find(
      room => type === 'direct' && room.type === type && sameMembers(chat.members(room), users),
    )
    if (existing) return chat.record(existing)
    const room = newRoom(chat, { type, name: type === 'direct' ? null : name, users })
    afterwards(() => chat.tell(room, 'room_created', chat.record(room)))
    return chat.record(room)
  })
  web.on('GET /api/rooms/:id', ({ user, params }) => chat.record(chat.roomFor(user, params.id)))
  const change = (room: Room, changes: Partial<Room>, { afterwards }: Exchange) => {
    Object.assign(room, changes)
    // The record is built when the event is sent, apart from the one in the answer, so it shows
    // the room as it is then.
    afterwards(() => chat.tell(room, 'room_updated', chat.record(room)))
    return chat.record(room)
  }
  web.on('PATCH /api/rooms/:id', exchange => {
    const { name, avatar } = exchange.body
    // Takes over only the fields that were sent. A null counts as sent, so it can clear the
    // avatar, while a missing field changes nothing.
    const changes = { ...(name !== undefined && { name }), ...(avatar !== undefined && { avatar }) }
    return change(chat.roomFor(exchange.user, exchange.params.id), changes, exchange)
  })
  web.on('POST /api/rooms/:id/avatar', exchange => {
    const avatar = files.keep(exchange.form.get('file')).url
    return change(chat.roomFor(exchange.user, exchange.params.id), { avatar }, exchange)
  })
  web.on('DELETE /api/rooms/:id', ({ user, params, afterwards }) => {
    const room = chat.roomFor(user, params.id)
    // removeRoom runs now and takes the room out; only the function it returns waits.
    afterwards(removeRoom(chat, room))
  })
  web.on('GET /api/rooms/:id/attachments', exchange => {
    const { '@id': iri } = chat.record(chat.roomFor(exchange.user, exchange.params.id))
    const search = exchange.query.get('search')?.toLowerCase() ?? ''
    // Files of the newest message come first, while those of one message keep their order.
    const attachments = chat.messages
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

export function serveRoomMembers(web: WebServer, chat: Chat): void {
  web.on('POST /api/rooms/:id/users/:uuid', ({ user, params, afterwards }) => {
    const room = chat.roomFor(user, params.id)
    // Somebody who is already there through a department becomes a member by hand, and so stays if
    // the department goes.
    const roomUser = chat.join(room, params.uuid!, true)
    const roomId = `/api/rooms/${room.id}`
    afterwards(() => {
      chat.socket.send('room_user_created', { ...roomUser, roomId }, [roomUser.userId])
      chat.tell(room, 'room_updated', chat.record(room))
    })
    return chat.record(room)
  })
  web.on('DELETE /api/rooms/:id/users/:uuid', ({ user, params, afterwards }) => {
    const room = chat.roomFor(user, params.id)
    const leaver = params.uuid!
    room.roomUsers = room.roomUsers.filter(({ userId }) => userId !== leaver)
    afterwards(() => {
      // For the one who left, the room is gone, so they get a room_deleted. The tell below reaches
      // only those who remain.
      chat.socket.send('room_deleted', chat.record(room), [leaver])
      chat.tell(room, 'room_updated', chat.record(room))
    })
  })
  web.on('POST /api/rooms/:id/departments/:uuid', ({ user, params, afterwards }) => {
    const room = chat.roomFor(user, params.id)
    const department = chat.directory.departments.find(({ uuid }) => uuid === params.uuid)
    if (!department) throw notFound()
    room.departments.push(department.uuid)
    // Marked as not by hand, so that these people can leave together with the department.
    for (const uuid of department.users) chat.join(room, uuid, false)
    afterwards(() => chat.tell(room, 'room_department_created', { roomId: `/api/rooms/${room.id}` }))
    return chat.record(room)
  })
  web.on('DELETE /api/rooms/:id/departments/:uuid', ({ user, params, afterwards }) => {
    const room = chat.roomFor(user, params.id)
    // Read before anybody is taken out, so that the event also reaches those who lose the room.
    const before = chat.members(room)
    room.departments = room.departments.filter(uuid => uuid !== params.uuid)
    const remaining = chat.directory.departments.filter(({ uuid }) => room.departments.includes(uuid))
    // Somebody in two departments of the room stays when only one of them goes, and so does
    // everyone added by hand.
    room.roomUsers = room.roomUsers.filter(
      ({ manualAssigned, userId }) =>
        manualAssigned || remaining.some(department => department.users.includes(userId)),
    )
    const payload = { roomId: `/api/rooms/${room.id}` }
    afterwards(() => chat.socket.send('room_department_deleted', payload, before))
  })
  web.on('PATCH /api/room_users/:id', ({ user, params, body: { unreadCount } }) => {
    // Looks only among the user's own entries, so the id of another member's entry gives a not
    // found.
    const mine = chat.visible(user).map(room => ({ room, roomUser: chat.roomUser(room, user) }))
    const found = mine.find(({ roomUser }) => idIn(roomUser?.['@id']) === params.id)
    if (!found?.roomUser) throw notFound()
    const lastReadMessageId = chat.lastMessage(found.room)?.id ?? null
    // Changes the stored entry itself. The read marks move only when the count becomes 0; setting
    // it to 3 leaves the last read message as it was.
    return Object.assign(found.roomUser, {
      unreadCount,
      ...(unreadCount === 0 && { lastReadAt: new Date().toISOString(), lastReadMessageId }),
    })
  })
}

/** Each member's own row of pinned rooms. */
export function serveRoomPins(web: WebServer, chat: Chat): void {
  let pins: RoomPin[] = []
  // A counter for pins alone, apart from that of newId: their ids are '1', '2' and so on, across
  // all users.
  let lastId = 0
  // Gives a new array, but with the stored pins themselves in it, so a position set on one of them
  // lasts.
  const mine = (user: Member) => pins.filter(pin => pin.user === user.uuid)
  const record = ({ user: _, ...pin }: RoomPin) => pin
  const find = ({ user, params }: Exchange) => {
    const pin = mine(user).find(({ id }) => id === params.id)
    if (!pin) throw notFound()
    return pin
  }
  web.on('GET /api/pinned_rooms', exchange => paged(exchange, mine(exchange.user).map(record)))
  web.on('POST /api/pinned_rooms', ({ user, body: { roomId } }) => {
    const { id } = chat.roomFor(user, roomId)
    // A new pin goes to the end of the user's own row: with two already there it gets position 3.
    const pin = { id: `${++lastId}`, user: user.uuid, roomId: id, position: mine(user).length + 1 }
    pins.push(pin)
    return record(pin)
  })
  web.on('DELETE /api/pinned_rooms/:id', exchange => {
    const pin = find(exchange)
    pins = pins.filter(other => other !== pin)
    // Must come after the filter, so that the removed pin is no longer among those passed on.
    renumber(mine(exchange.user))
  })
  web.on('PATCH /api/pinned_rooms/:id/position', exchange => {
    const pin = find(exchange)
    moveTo(mine(exchange.user), pin, exchange.body.position)
    return record(pin)
  })
}
