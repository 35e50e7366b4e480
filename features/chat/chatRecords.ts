import { textOr } from '@/core/services/fields'
import { iriId } from '@/core/services/jsonLd'

/** "public" is a channel; kinds this build does not know are listed with the channels. */
export type RoomType = 'public' | 'department' | 'direct'

/** What one member has read of a room. */
export interface RoomUser {
  '@id'?: string
  userId: string
  lastReadAt: string | null
  lastReadMessageId: string | null
  unreadCount: number
  /** Added by hand; otherwise a member only through a department. */
  manualAssigned?: boolean
}

export interface RoomDepartment {
  departmentId: {
    '@id': string
    departmentUuid: string
    name?: string
    color?: string | null
    usersIds: string[]
  }
}

export interface ChatDepartment {
  '@id'?: string
  departmentUuid: string
  usersIds: string[]
}

export interface RoomLastMessage {
  /** HTML. */
  message: string
  userId: string
  createdAt: string
  messageId?: string
  /** Stands for a message without text; set by this page alone. */
  attachmentLabel?: string | null
}

export interface Room {
  '@id'?: string
  id: string
  type: RoomType
  /** Empty for direct rooms: they are called after their members. */
  name: string | null
  companyId?: string | number | null
  usersIds?: string[]
  roomUsers?: RoomUser[]
  roomDepartments?: RoomDepartment[]
  departmentUuid?: string | null
  avatar?: string | null
  lastMessage?: RoomLastMessage | null
  createdAt: string
  updatedAt?: string | null
}

export interface MessageAttachment {
  url: string
  /** With its extension, which tells the kind of file. */
  name: string
  captions?: string | null
  thumbnailUrl?: string | null
  type?: string
}

interface MessageReaction {
  id: string
  userId: string
  reaction: string
  createdAt?: string
}

export interface ChatGif {
  id?: string
  gifId?: string
  provider?: string
  title?: string
  pageUrl?: string
  previewUrl?: string
  stillUrl?: string
  gifUrl?: string
  mp4Url?: string
  width?: number
  height?: number
}

export interface ChatMessage {
  '@id'?: string
  /** "temp-" and the time while it is being sent. */
  id: string
  /** An IRI; live events and search results may bring the room itself. */
  roomId: string | Partial<Room>
  userId: string
  /** HTML. */
  message: string
  type?: 'chat' | 'gif' | 'ConversationItem' | null
  /** A shared call or text message. */
  extra?: { ConversationItem?: object } | null
  attachments?: MessageAttachment[]
  reactions?: MessageReaction[]
  gif?: ChatGif | null
  replyTo?: string | ChatMessage | null
  replyToPreview?: string | null
  replyToUserId?: string | null
  replyToAttachments?: MessageAttachment[]
  isForwarded?: boolean
  forwardedFromId?: string | null
  forwarderFromUserId?: string | null
  createdAt: string
  updatedAt?: string | null
}

export interface PinnedMessage {
  id: string
  /** The plain id of the room. */
  roomId: string
  scope: string
  message: ChatMessage
  pinnedByUserId: string
  createdAt?: string
}

export interface PinnedRoom {
  id: string
  roomId: string
  position: number
}

/** One file of one message, in the list of a room's files. */
export interface RoomAttachment {
  messageId: string
  createdAt: string
  url: string
  thumbnailUrl?: string | null
  name: string
  captions?: string | null
}

/** The plain id of the room that a record names by reference or brings along. */
export function roomIdOf(reference: ChatMessage['roomId'] | null | undefined): string {
  if (!reference) return ''
  if (typeof reference === 'string') return iriId(reference) ?? ''
  return iriId(reference) ?? reference.id ?? ''
}

/** Fills in what the service may leave out. */
export function toChatMessage(raw: ChatMessage): ChatMessage {
  const reactions: unknown = raw.reactions
  return {
    ...raw,
    message: textOr(raw.message, ''),
    attachments: Array.isArray(raw.attachments) ? raw.attachments : [],
    reactions: Array.isArray(reactions) ? reactions : Object.values(reactions ?? {}),
    isForwarded: raw.isForwarded ?? Boolean(raw.forwardedFromId),
  }
}

/** Members of the room itself and those who belong to it through a department. */
export function isRoomMember(
  room: Pick<Room, 'usersIds' | 'roomDepartments'>,
  userUuid: string | undefined,
): boolean {
  if (!userUuid) return false
  return (
    (room.usersIds?.includes(userUuid) ?? false) ||
    (room.roomDepartments?.some(({ departmentId }) => departmentId.usersIds?.includes(userUuid)) ?? false)
  )
}
