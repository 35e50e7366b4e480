/*
 * Registers the routes for reading, searching, writing, forwarding, deleting and pinning messages,
 * and for reactions to them. Each handler first finds its room or message through the chat, mostly
 * in a way that throws if the user may not see it, then changes the shared records and answers.
 * Live events are handed to afterwards instead of being sent on the spot. Pins live in a list of
 * their own that refers to the chat's message objects.
 */
import type { Chat } from './chat.ts'
import { idIn, type Message, newId } from './chatRecords.ts'
import { byCursor, paged } from './lists.ts'
import { notFound, Refusal, type WebServer } from './webServer.ts'

interface MessagePin {
  id: string
  /**
   * The message object itself, not a copy, so a pin shows later reactions too.
   */
  message: Message
  scope: string
  pinnedByUserId: string
  createdAt: string
}

export function serveMessages(web: WebServer, chat: Chat): void {
  web.on('GET /api/messages', exchange => {
    const room = chat.roomFor(exchange.user, idIn(exchange.query.get('roomId')))
    return byCursor(
      exchange,
      chat.messages.filter(({ roomId }) => idIn(roomId) === room.id),
    )
  })
  web.on('GET /api/messages/search', exchange => {
    const { query, user } = exchange
    const words = query.get('search')?.trim().toLowerCase() ?? ''
    const inRoom = query.get('roomId')
    // Without a roomId the search covers all rooms of the user. A room that the user is not in
    // gives an empty result, not an error.
    const rooms = chat.visible(user).filter(({ id }) => !inRoom || id === idIn(inRoom))
    // The filter makes a new array, so reverse can put the newest first without turning round the
    // chat's own list.
    const found = chat.messages
      .filter(({ message, roomId }) => {
        return message.toLowerCase().includes(words) && rooms.some(({ id }) => id === idIn(roomId))
      })
      .reverse()
    return paged(exchange, found.map(chat.withRoom))
  })
  web.on('POST /api/messages', ({ user, body, afterwards }) => {
    const message = chat.post(user, chat.roomFor(user, idIn(body.roomId)), body)
    afterwards(() => chat.announce('message_created', message))
    return message
  })
  web.on('GET /api/messages/:id', ({ user, params }) => chat.messageFor(user, params.id))
  web.on('DELETE /api/messages/:id', ({ user, params, afterwards }) => {
    const message = chat.messageFor(user, params.id)
    // Whoever sees the message but did not write it gets a 403; whoever cannot see it has already
    // got a not found above.
    if (message.userId !== user.uuid) throw new Refusal(403, 'You can only delete your own messages.')
    chat.messages.splice(chat.messages.indexOf(message), 1)
    const room = chat.room(idIn(message.roomId))
    // The message is gone from the list by now, so the members get just its id.
    afterwards(() => chat.tell(room, 'message_deleted', { id: message.id }))
  })
  web.on('POST /api/messages/:id/forward', ({ user, params, body, afterwards }) => {
    const { id, userId, message, type, extra, gif, attachments } = chat.messageFor(user, params.id)
    // The user has to belong to both rooms. The copy gets its own id and time and the forwarder as
    // its writer, and a quote in the original is not taken along.
    const copy = chat.post(user, chat.roomFor(user, idIn(body.roomId)), {
      message,
      type,
      extra,
      gif,
      attachments,
    })
    // Changes the very object that post has stored. It must happen before the announcement is
    // built, or the members would see a plain message.
    Object.assign(copy, { isForwarded: true, forwardedFromId: id, forwarderFromUserId: userId })
    afterwards(() => chat.announce('message_created', copy))
    return copy
  })
  web.on('POST /api/messages/:id/reaction', ({ user, params, body: { reaction }, afterwards }) => {
    const message = chat.messageFor(user, params.id)
    // The same reaction given twice by one user takes it back. This keeps all but that one, so
    // other reactions of the same user stay.
    const others = message.reactions.filter(
      given => given.userId !== user.uuid || given.reaction !== reaction,
    )
    // Nothing dropped out means that the reaction is new. With two reactions, one of them this
    // very one, others holds 1 and it is a removal.
    const isNew = others.length === message.reactions.length
    const createdAt = new Date().toISOString()
    message.reactions = isNew ? [...others, { id: newId(), userId: user.uuid, reaction, createdAt }] : others
    message.updatedAt = createdAt
    afterwards(() => chat.announce('message_updated', message))
    // After a removal the service sends them by their ids.
    const byId = Object.fromEntries(message.reactions.map(given => [given.id, given]))
    return { ...message, reactions: isNew ? message.reactions : byId }
  })
}

export function serveMessagePins(web: WebServer, chat: Chat): void {
  let pins: MessagePin[] = []
  const record = ({ id, message, scope, pinnedByUserId, createdAt }: MessagePin) => ({
    id,
    roomId: message.roomId,
    message,
    scope,
    pinnedByUserId,
    createdAt,
  })
  const announce = (event: string, pin: MessagePin) => {
    const room = chat.room(idIn(pin.message.roomId))
    // The live event carries the brief room where the answer to the request has only its IRI.
    chat.tell(room, event, { ...record(pin), roomId: chat.brief(room) })
  }
  web.on('GET /api/rooms/:id/pinned', exchange => {
    const room = chat.roomFor(exchange.user, exchange.params.id)
    // A pin goes with its message.
    pins = pins.filter(({ message }) => chat.messages.includes(message))
    return paged(exchange, pins.filter(pin => idIn(pin.message.roomId) === room.id).map(record))
  })
  web.on('POST /api/messages/:id/pin', ({ user, params, body: { scope = 'all' }, afterwards }) => {
    // messageFor throws before the pin is stored if the user cannot see the message.
    const pin = {
      id: newId(),
      message: chat.messageFor(user, params.id),
      scope,
      pinnedByUserId: user.uuid,
      createdAt: new Date().toISOString(),
    }
    pins.push(pin)
    afterwards(() => announce('message_pinned', pin))
    return record(pin)
  })
  web.on('DELETE /api/messages/:id/pin', ({ user, params, query, afterwards }) => {
    const scope = query.get('scope') ?? 'all'
    // A pin is found by message and scope, not by its own id, so the scope must be the one it was
    // pinned with.
    const pin = pins.find(pin => pin.message.id === params.id && pin.scope === scope)
    if (!pin) throw notFound()
    // A pin of somebody else can be taken off only by an administrator of the company.
    if (pin.pinnedByUserId !== user.uuid && !user.roles.includes('ROLE_COMPANY_ADMIN')) {
      throw new Refusal(403, {})
    }
    pins = pins.filter(other => other !== pin)
    afterwards(() => announce('message_unpinned', pin))
  })
}
