import { iriId } from '@/core/services/jsonLd'
import { getCallerName } from '@/core/text/text'
import { historyApi } from '@/features/history/historyClient'
import type { Conversation, ConversationItem } from '@/features/history/historyRecords'
import type { TaskSource } from '../taskRecords'

/** What the history knows of the thing that a task was made from. */
export interface TaskSourceInfo {
  conversationId: number | null
  ownerNumber: string
  peerNumber: string
  callerName: string | null
  item?: Pick<ConversationItem, 'type' | 'direction' | 'missed'>
}

/** For as long as the page lives; null where the history had no answer. */
const known = new Map<string, TaskSourceInfo | null>()
const keyOf = ({ type, referenceId }: TaskSource) => `${type}:${referenceId}`

export const knownSourceInfo = (source: TaskSource) => known.get(keyOf(source))

/** Looks up those that are not known yet. */
export async function loadSourceInfos(sources: readonly TaskSource[]): Promise<void> {
  await Promise.all(
    sources
      .filter(source => !known.has(keyOf(source)))
      .map(async source => {
        known.set(keyOf(source), await resolveTaskSource(source).catch(() => null))
      }),
  )
}

const positive = (id: unknown) => (Number(id) > 0 && Number.isFinite(Number(id)) ? Number(id) : null)

async function resolveTaskSource({ type, referenceId }: TaskSource): Promise<TaskSourceInfo | null> {
  const id = positive(referenceId)
  if (id === null) return null
  if (type === 'conversation') {
    const conversation = await historyApi.conversation(id)
    return { ...peopleOf(conversation), conversationId: id }
  }
  const item = await historyApi.item(id)
  const conversationId = positive(iriId(item.conversation))
  return { ...peopleOf(item), conversationId, item }
}

const peopleOf = (record: Conversation | ConversationItem) => ({
  ownerNumber: record.ownerNumber ?? '',
  peerNumber: record.peerNumber ?? '',
  callerName: getCallerName(record),
})
