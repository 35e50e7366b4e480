import { format, isThisYear, isToday, isYesterday } from 'date-fns'
import { historyApi } from '@/features/history/historyClient'
import type { ConversationItem } from '@/features/history/historyRecords'

/** How far each conversation has been read: the id of its oldest item so far. */
export type Cursors = ReadonlyMap<number, number>

interface ActivityPage {
  items: ConversationItem[]
  cursors: Cursors
  hasMore: boolean
}

/** The next page of every conversation. Fails when none of them could be read. */
export async function readActivity(
  conversations: readonly number[],
  cursors: Cursors = new Map(),
): Promise<ActivityPage> {
  const pages = await Promise.allSettled(
    conversations.map(id => {
      const cursor = cursors.get(id)
      return historyApi.items({
        'search[conversation]': id,
        'order[id]': 'desc',
        ...(cursor !== undefined && { 'id[lt]': String(cursor) }),
      })
    }),
  )
  const failed = pages.filter(page => page.status === 'rejected')
  // Without a text of its own: there may be as many reasons as conversations.
  if (failed.length > 0 && failed.length === pages.length) throw new Error()

  const read = new Map(cursors)
  const items: ConversationItem[] = []
  pages.forEach((page, index) => {
    if (page.status === 'rejected' || page.value.length === 0) return
    items.push(...page.value)
    read.set(conversations[index]!, Math.min(...page.value.map(({ id }) => id)))
  })
  // What could not be read this time may still be there.
  return { items, cursors: read, hasMore: items.length > 0 || failed.length > 0 }
}

/** Each item once, newest first. */
export function mergeActivityItems(items: readonly ConversationItem[]): ConversationItem[] {
  const byId = new Map(items.toReversed().map(item => [item.id, item]))
  return [...byId.values()]
    .map(item => ({ item, time: Date.parse(item.createdAt) }))
    .sort((one, other) => other.time - one.time || other.item.id - one.item.id)
    .map(({ item }) => item)
}

/** Adds what was just sent from here, until the service lists it itself. */
export function withSentItems(
  loaded: ConversationItem[],
  sent: readonly ConversationItem[],
): ConversationItem[] {
  const known = new Set(loaded.map(({ externalId }) => externalId))
  const unlisted = sent.filter(({ externalId }) => !externalId || !known.has(externalId))
  return unlisted.length > 0 ? mergeActivityItems([...unlisted, ...loaded]) : loaded
}

export function groupByDay(items: readonly ConversationItem[]): [label: string, ConversationItem[]][] {
  return [...Map.groupBy(items, ({ createdAt }) => dayLabel(new Date(createdAt)))]
}

function dayLabel(day: Date): string {
  if (Number.isNaN(day.getTime())) return ''
  if (isToday(day)) return 'Today'
  if (isYesterday(day)) return 'Yesterday'
  return format(day, isThisYear(day) ? 'MMM d' : 'MMM d, yyyy')
}
