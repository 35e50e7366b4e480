import { isAxiosError } from 'axios'
import { useEffect, useState } from 'react'
import { appBus } from '@/core/appBus'
import { remember } from '@/core/session/remember'
import { historyApi } from '@/features/history/historyClient'
import type { ConversationItem } from '@/features/history/historyRecords'
import { formatCallDuration } from '@/features/softphone/callTiming'

const KEPT_ITEMS = 300

/** By id; null for one that is gone. */
const known = new Map<string, ConversationItem | null>()
const running = new Map<string, Promise<ConversationItem | null>>()

appBus.on('auth:logout', () => {
  known.clear()
  running.clear()
})

/** The call or text a note is about, asked for once for all notes. */
async function fetchItem(id: string): Promise<ConversationItem | null> {
  return known.get(id) ?? (known.has(id) ? null : (running.get(id) ?? startFetch(id)))
}

function startFetch(id: string): Promise<ConversationItem | null> {
  const isCurrent = remember()
  const request = historyApi.item(id).then(
    item => keep(typeof item.id === 'number' ? item : null),
    error => (isGone(error) ? keep(null) : null),
  )
  function keep(item: ConversationItem | null) {
    if (!isCurrent()) return item
    if (known.size >= KEPT_ITEMS) known.delete(known.keys().next().value!)
    known.set(id, item)
    return item
  }
  running.set(id, request)
  void request.finally(() => {
    if (isCurrent()) running.delete(id)
  })
  return request
}

/** Whether asking again is in vain. A lost connection or a failing service says nothing about the item. */
function isGone(error: unknown): boolean {
  if (!isAxiosError(error)) return true
  return [403, 404, 410].includes(error.response?.status ?? 0)
}

/** Null when it is not available, undefined while it is being asked for. */
export function useConversationItem(id: string): ConversationItem | null | undefined {
  const [answer, setAnswer] = useState<{ id: string; item: ConversationItem | null }>()
  useEffect(() => {
    let isShown = true
    void fetchItem(id).then(item => isShown && setAnswer({ id, item }))
    return () => {
      isShown = false
    }
  }, [id])
  return answer?.id === id ? answer.item : known.get(id)
}

/** What happened, in a few words: "Voicemail · 01:15". */
export function itemLabel(item: ConversationItem): string {
  const { type, direction, recordingType, missed, duration, talkSeconds } = item
  const isInbound = direction === 'inbound'
  if (type === 'sms') return isInbound ? 'SMS received' : 'SMS sent'
  if (recordingType === 'voicemail') return withTime('Voicemail', duration)
  if (missed) return isInbound ? 'Missed call' : 'Unanswered call'
  return withTime(isInbound ? 'Incoming call' : 'Outgoing call', talkSeconds ?? duration)
}

function withTime(text: string, seconds: number | null | undefined): string {
  return seconds ? `${text} · ${formatCallDuration(Math.floor(seconds))}` : text
}
