import { useEffect } from 'react'
import { create } from 'zustand'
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
const useKnownInfos = create<Record<string, TaskSourceInfo | null>>()(() => ({}))

/** Null until it is looked up. */
export function useSourceInfo(source: TaskSource): TaskSourceInfo | null {
  const key = `${source.type}:${source.referenceId}`
  useEffect(() => {
    if (key in useKnownInfos.getState()) return
    resolveTaskSource(source).then(
      info => useKnownInfos.setState({ [key]: info }),
      () => useKnownInfos.setState({ [key]: null }),
    )
  }, [key, source])
  return useKnownInfos(infos => infos[key]) ?? null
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
