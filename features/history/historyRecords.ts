import { getCallerName } from '@/core/text/text'

/**
 * What the history service keeps between an own number and an outside number.
 * Numbers are digits without "+", times are ISO 8601 texts, users are named by their uuid.
 */

export type Direction = 'inbound' | 'outbound'
export type ConversationItemType = 'call' | 'sms'
export type RecordingType = 'recording' | 'voicemail'

export interface LastEvent {
  type: ConversationItemType
  direction: Direction
  createdAt: string
  /** Calls only. */
  isMissed?: boolean
  /** Texts only; some records call it `text`. */
  message?: string | null
  text?: string | null
  hasMedia?: boolean
  mediaCount?: number
}

export interface Conversation {
  '@id': string
  '@type': string
  id: number
  ownerNumber: string
  peerNumber: string
  unreadCount: number
  /** The list is ordered by it, newest first. */
  updatedAt: string
  lastEvent?: LastEvent
  callerName?: string | null
}

export type SmsDeliveryStatus =
  'queued' | 'sent' | 'delivered' | 'delivered_as_text' | 'undelivered' | 'failed'

export const SMS_STATUS_LABELS: Record<SmsDeliveryStatus, string> = {
  queued: 'Queued',
  sent: 'Sent',
  delivered: 'Delivered',
  delivered_as_text: 'Delivered as text — attachment sent as a link',
  undelivered: 'Delivery not confirmed',
  failed: 'Not delivered',
}

export interface MmsMedia {
  url: string
  contentType: string
  size: number
  /** Known right after an upload only. */
  fileName?: string
}

export interface TranscriptWord {
  text: string
  /** Seconds from the start of the recording, as is `end`. */
  start: number
  end: number
  type: 'word' | 'spacing' | 'audio_event'
  /** "speaker_" and a number from 0. */
  speaker_id?: string
}

export interface CallTranscript {
  words?: TranscriptWord[]
  /** One point a line. */
  summary?: string | null
  topics?: string[]
}

export interface ConversationItemReaction {
  uuid: string
  emoji: string
  userUuid: string
}

/** One call or one text; a text with media is an MMS. */
export interface ConversationItem {
  /** Negative while a text of this page is not yet known to the service. */
  id: number
  conversation?: string | { '@id': string } | null
  ownerNumber: string
  peerNumber: string
  type: ConversationItemType
  recordingType: RecordingType | null
  direction: Direction
  missed: boolean | null
  /** Length of the call in seconds, ringing included. */
  duration: number | null
  /** Seconds somebody talked; 0 means nobody answered, whatever `duration` says. */
  talkSeconds?: number | null
  recordingPath: string | null
  /** The extension a caller dialled directly. */
  directExtension?: string | null
  originatedByUser?: string | null
  answeredByUser?: string | null
  message: string | null
  media: MmsMedia[] | null
  status?: SmsDeliveryStatus
  /** The provider's reason when a text did not arrive. */
  statusError?: string
  /** The provider's id of a text, "" while unknown. */
  externalId: string
  callerName?: string | null
  caller_name?: string | null
  /** Absent while it is being made, null when none will come. */
  transcript?: CallTranscript | null
  summary?: unknown
  comments?: unknown
  reactions?: ConversationItemReaction[]
  createdAt: string
  /** Found places as HTML with `em`, in answers of a search only. */
  searchHighlight?: Partial<Record<'message' | 'transcriptText' | 'transcriptSummary', string[]>>
}

export interface SmsStatusUpdate {
  id?: number
  externalId?: string
  status: SmsDeliveryStatus
  statusError?: string
}

export interface TranscriptUpdate {
  conversationItemId: number
  transcript: CallTranscript | null
}

export interface PinnedConversation {
  id: number
  /** From 1. */
  position: number
  conversation: Conversation
}

export interface PinnedConversationItem {
  id: number
  position: number
  conversationItem: ConversationItem
}

export type NumberPair = Pick<Conversation, 'ownerNumber' | 'peerNumber'>

export function sameNumbers(one: NumberPair, other: NumberPair): boolean {
  return one.ownerNumber === other.ownerNumber && one.peerNumber === other.peerNumber
}

/** For keeping things by the pair of numbers they belong to. */
export const numbersKey = ({ ownerNumber, peerNumber }: NumberPair) => `${ownerNumber} ${peerNumber}`

/** The conversation an item belongs to; live items name it by an object, lists by its address. */
export function conversationIdOf(item: Pick<ConversationItem, 'conversation'>): number | null {
  const iri = typeof item.conversation === 'string' ? item.conversation : item.conversation?.['@id']
  const id = /\/api\/conversations\/(\d+)/.exec(iri ?? '')?.[1]
  return id ? Number(id) : null
}

/** A conversation as far as its newest item tells; what is unread in it, others know. */
export function conversationOf(item: ConversationItem, id: number): Conversation {
  const { ownerNumber, peerNumber, createdAt } = item
  return {
    '@id': `/api/conversations/${id}`,
    '@type': 'Conversation',
    id,
    ownerNumber,
    peerNumber,
    unreadCount: 0,
    updatedAt: createdAt,
    callerName: getCallerName(item),
    lastEvent: lastEventOf(item),
  }
}

/** What a list says of a conversation whose newest item this is. */
export function lastEventOf(item: ConversationItem): LastEvent {
  const { type, direction, createdAt } = item
  if (type === 'call') return { type, direction, createdAt, isMissed: item.missed ?? false }
  const mediaCount = item.media?.length ?? 0
  return {
    type,
    direction,
    createdAt,
    message: item.message,
    ...(mediaCount > 0 && { hasMedia: true, mediaCount }),
  }
}
