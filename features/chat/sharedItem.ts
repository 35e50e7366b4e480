import { type ConversationItem, conversationIdOf, type LastEvent } from '@/features/history/historyRecords'

/** A call or a text, or a conversation, for which what happened last in it stands in. */
export type SharedRecord = Partial<ConversationItem> & { lastEvent?: Partial<LastEvent> }

export type SharedLook = 'sms' | 'voicemail' | 'missed' | 'outgoing' | 'incoming'

export const sharedTitles: Record<SharedLook, string> = {
  sms: 'SMS',
  voicemail: 'Voicemail',
  missed: 'Missed call',
  outgoing: 'Outgoing call',
  incoming: 'Incoming call',
}

export type SharedFacts = ReturnType<typeof sharedFactsOf>

export function sharedFactsOf(record: SharedRecord) {
  const { lastEvent, recordingType, transcript } = record
  const type = record.type ?? lastEvent?.type
  const isOutbound = (record.direction ?? lastEvent?.direction) === 'outbound'
  const isMissed = (record.missed ?? lastEvent?.isMissed) === true
  const isCall = type === 'call'
  return {
    type,
    look: lookOf(type, recordingType, isMissed, isOutbound),
    isOutbound,
    createdAt: record.createdAt ?? lastEvent?.createdAt,
    /** Of talk; 0 when there was none. */
    seconds: isCall ? Math.floor(record.talkSeconds ?? record.duration ?? 0) : 0,
    summary: isCall ? (transcript?.summary?.trim() ?? '') : '',
    topics: isCall ? (transcript?.topics ?? []) : [],
    text: type === 'sms' ? (record.message?.trim() ?? '') : '',
  }
}

function lookOf(type: unknown, recordingType: unknown, isMissed: boolean, isOutbound: boolean): SharedLook {
  if (type === 'sms') return 'sms'
  if (recordingType === 'voicemail') return 'voicemail'
  if (isMissed) return 'missed'
  return isOutbound ? 'outgoing' : 'incoming'
}

/** The record as the inbox draws it. */
export function embeddedItemOf(record: SharedRecord): ConversationItem {
  const base: SharedRecord = typeof record.type === 'string' ? record : { ...record.lastEvent }
  const { type, createdAt } = sharedFactsOf(record)
  const either = <K extends keyof SharedRecord>(name: K) => record[name] ?? base[name] ?? null
  return {
    ...base,
    id: record.id ?? base.id,
    type,
    direction: record.direction ?? record.lastEvent?.direction,
    missed: record.missed ?? record.lastEvent?.isMissed ?? false,
    duration: either('duration'),
    talkSeconds: either('talkSeconds'),
    recordingType: either('recordingType'),
    recordingPath: either('recordingPath'),
    message: either('message'),
    transcript: record.transcript ?? base.transcript,
    createdAt,
    reactions: [],
  } as ConversationItem
}

/** Where the inbox has it; nothing when the record does not tell. */
export function placeInInbox({
  id,
  conversation,
}: SharedRecord): { conversationId: number; itemId?: number } | null {
  if (!id) return null
  if (!conversation) return { conversationId: id }
  const conversationId = conversationIdOf({ conversation })
  return conversationId ? { conversationId, itemId: id } : null
}
