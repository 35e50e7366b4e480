/**
 * Defines the records of the chat and the small functions that make and compare them. References
 * between records are IRIs such as /api/rooms/1, which idIn cuts down to the id. New records start
 * from blankMessage or newRoomUser and get their ids from newId, which shares one counter among
 * them all.
 */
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

/** What a reply keeps of the message that it answers. */
export interface Quote {
  /** IRI */
  replyTo: string | null
  replyToPreview: string | null
  replyToUserId: string | null
  replyToAttachments: Attachment[]
}

export interface Message extends Quote {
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
  isForwarded: boolean
  forwardedFromId: string | null
  /**
   * Holds the writer of the original message; the one who forwarded it is in userId.
   */
  forwarderFromUserId: string | null
  createdAt: string
  /**
   * Stays null until somebody adds or takes back a reaction.
   */
  updatedAt: string | null
}

export interface RoomUser {
  '@id': string
  userId: string
  lastReadAt: string | null
  lastReadMessageId: string | null
  unreadCount: number
  /**
   * True for those added by hand. They stay in the room when their department leaves it.
   */
  manualAssigned: boolean
}

export interface Room {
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

let lastId = 0

/** 24 hexadecimal digits that grow with time. */
export function newId(time = new Date().toISOString()): string {
  // The first 8 digits are the seconds, the other 16 the counter, which keeps ids of the same
  // second apart. Second 16 and count 1 give 00000010 and 0000000000000001.
  const seconds = Math.floor(Date.parse(time) / 1000)
  return seconds.toString(16).padStart(8, '0') + (++lastId).toString(16).padStart(16, '0')
}

/**
 * Takes an IRI or a bare id: '/api/rooms/7' and '7' both give '7'. A missing value becomes the
 * text 'null' or 'undefined' and is looked up like any other id.
 */
export const idIn = (iri: unknown) => String(iri).split('/').at(-1) ?? ''

export const newRoomUser = (userId: string, manualAssigned: boolean, unreadCount = 0): RoomUser => ({
  '@id': `/api/room_users/${newId()}`,
  userId,
  lastReadAt: null,
  lastReadMessageId: null,
  unreadCount,
  manualAssigned,
})

export const noQuote: Quote = {
  replyTo: null,
  replyToPreview: null,
  replyToUserId: null,
  replyToAttachments: [],
}

export function quoteOf({ id, message, gif, userId, attachments }: Message): Quote {
  // An empty title falls back as well, not just a missing one.
  const gifTitle = (gif as { title?: string } | null)?.title || 'Sent a GIF'
  const withoutText = gif ? `GIF: ${gifTitle.slice(0, 35)}` : 'Attachment or Media'
  return {
    replyTo: `/api/messages/${id}`,
    replyToPreview: message || withoutText,
    replyToUserId: userId,
    replyToAttachments: attachments,
  }
}

/**
 * The caller adds the writer and the text. Because the id is made from createdAt, seeded messages
 * get ids that fit their age.
 */
export const blankMessage = (roomId: string, createdAt: string): Omit<Message, 'userId' | 'message'> => ({
  id: newId(createdAt),
  roomId: `/api/rooms/${roomId}`,
  type: null,
  extra: null,
  gif: null,
  attachments: [],
  reactions: [],
  ...noQuote,
  isForwarded: false,
  forwardedFromId: null,
  forwarderFromUserId: null,
  createdAt,
  updatedAt: null,
})

/**
 * Order does not matter, but neither list may hold duplicates: ['a', 'a'] and ['a', 'b'] would
 * count as the same.
 */
export const sameMembers = (one: string[], other: string[]) =>
  one.length === other.length && one.every(uuid => other.includes(uuid))
