/** The kinds of things notes hang on; what `refId` names is in the comments. */
export const NOTE_REF_TYPES = [
  'contact',
  'conversation',
  /** One call, text or voicemail of a conversation. */
  'conversation_item',
  'chat_message',
  'task',
  /** Nothing at all: the id is made up for that one note. */
  'general',
] as const

export type NoteRefType = (typeof NOTE_REF_TYPES)[number]

export interface NoteReference {
  refType: NoteRefType
  /** Always text, also where the thing has a number. */
  refId: string
}

export interface NoteAttachment {
  /** Absolute, or a path of the notes service. */
  url: string
  thumbnailUrl?: string | null
  name: string
  size: number
  type: string
}

export interface Note extends NoteReference {
  id: string
  title?: string | null
  /** Plain text. */
  body: string
  attachments?: NoteAttachment[]
  companyUuid?: string
  /** The author. */
  userUuid: string
  /** Times have one fixed form, so that they compare as text. */
  createdAt: string
  updatedAt: string
  /** A colleague has deleted it while the user was changing it. */
  isDeleted?: boolean
}

export type NoteRecipient =
  | { target: 'user'; userUuid: string }
  /** One of the author's own lines, in digits. */
  | { target: 'number'; phoneNumber: string }

export interface NoteCreateInput extends NoteReference {
  body: string
  attachments?: NoteAttachment[]
  /** Left out, the note is for everyone in the company. */
  recipients?: NoteRecipient[]
}

export type NotePatch = Partial<Pick<Note, 'title' | 'body' | 'attachments'>>

export const NOTE_MAX_ATTACHMENTS = 10
export const NOTE_MAX_ATTACHMENT_BYTES = 25 * 1024 * 1024
/** Colleagues and own lines together. */
export const NOTE_MAX_RECIPIENTS = 50

export const NOTE_EVENTS = ['note.created', 'note.updated', 'note.deleted'] as const

export type NoteRemoteEvent =
  | (Note & { eventType: 'note.created' | 'note.updated'; actorUuid?: string })
  | (NoteReference & { id: string; eventType: 'note.deleted'; actorUuid?: string })

export function noteRefKey(refType: NoteRefType, refId: string | number): string {
  return `${refType}:${refId}`
}

/** The service stamps both times when it creates a note, and not in the same instant. */
export function isEditedNote({ createdAt, updatedAt }: Note): boolean {
  return Date.parse(updatedAt) - Date.parse(createdAt) > 3000
}

type NoteAttachmentKind = 'image' | 'pdf' | 'none'

const pictures = ['image/png', 'image/jpeg', 'image/gif', 'image/webp', 'image/avif']

/** How a file can be looked at inside the program; "none" can only be downloaded. */
export function noteAttachmentKind({ type }: { type: string }): NoteAttachmentKind {
  const mime = type.toLowerCase()
  if (pictures.includes(mime)) return 'image'
  return mime === 'application/pdf' ? 'pdf' : 'none'
}
