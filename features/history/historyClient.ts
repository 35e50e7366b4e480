import { config } from '@/core/config'
import { type Collection, iri, readCollection, readRecord } from '@/core/services/jsonLd'
import { createServiceClient } from '@/core/services/serviceClients'
import type {
  Conversation,
  ConversationItem,
  ConversationItemReaction,
  PinnedConversation,
  PinnedConversationItem,
} from './historyRecords'

/** Conversations, their items and pins. */
const historyClient = createServiceClient(config.api.historyUrl)

/** The service's query keys; one that ends in "[]" takes a list. */
export type HistoryQuery = Record<string, string | number | boolean | readonly string[]>

const partialUpdate = { headers: { 'Content-Type': 'application/merge-patch+json' } }

async function list<T>(path: string, params?: HistoryQuery): Promise<Collection<T>> {
  return readCollection<T>((await historyClient.get(path, { params })).data)
}

async function post<T>(path: string, body: object): Promise<T> {
  return (await historyClient.post<T>(path, body)).data
}

/** What conversations and their items ask of the history service. */
export const historyApi = {
  conversations: (query: HistoryQuery) => list<Conversation>('/api/conversations', query),

  conversation: async (id: string | number): Promise<Conversation> =>
    readRecord((await historyClient.get(iri('conversations', id))).data),

  /** The conversation of an own number with an outside one. */
  async findConversation(ownerNumber: string, peerNumber: string): Promise<Conversation | null> {
    const { items } = await list<Conversation>('/api/conversations', {
      'search[ownerNumber]': ownerNumber,
      'search[peerNumber]': peerNumber,
      itemsPerPage: 1,
    })
    return items[0] ?? null
  },

  async unreadCounts(): Promise<{ totalUnreadCount?: number; unreadByNumber?: Record<string, number> }> {
    return (await historyClient.get('/api/conversations/unread_count')).data
  },

  setUnreadCount: (id: number, unreadCount: number) =>
    historyClient.patch(`/api/conversations/${id}`, { unreadCount }, partialUpdate),

  markAllRead: () => post('/api/conversations/mark_all_read', {}),

  items: async (query: HistoryQuery) =>
    (await list<ConversationItem>('/api/conversation_items', query)).items,

  item: async (id: string | number): Promise<ConversationItem> =>
    readRecord((await historyClient.get(iri('conversation_items', id))).data),

  addReaction: (itemId: number, emoji: string) =>
    post<ConversationItemReaction>(`/api/conversation_items/${itemId}/reactions`, { emoji }),

  removeReaction: (itemId: number, reactionUuid: string) =>
    historyClient.delete(`/api/conversation_items/${itemId}/reactions/${reactionUuid}`),

  pinnedConversations: async () => (await list<PinnedConversation>('/api/pinned_conversations')).items,

  pinConversation: (conversationId: number) =>
    post<Partial<PinnedConversation>>('/api/pinned_conversations', { conversationId }),

  unpinConversation: (pinId: number) => historyClient.delete(`/api/pinned_conversations/${pinId}`),

  movePinnedConversation: (pinId: number, position: number) =>
    historyClient.patch(`/api/pinned_conversations/${pinId}/position`, { position }, partialUpdate),

  /** This path names the conversation in the singular. */
  pinnedItems: async (conversationId: number) =>
    (await list<PinnedConversationItem>(`/api/conversation/${conversationId}/pinned`)).items,

  pinItem: async (itemId: number) =>
    readRecord<PinnedConversationItem>(await post(`/api/conversation_items/${itemId}/pin`, {})),

  unpinItem: (itemId: number) => historyClient.delete(`/api/conversation_items/${itemId}/pin`),

  movePinnedItem: (itemId: number, position: number) =>
    historyClient.patch(`/api/conversation_items/${itemId}/pin/position`, { position }, partialUpdate),
}

/** The conversations that could be loaded, in the order of their ids. */
export async function getConversationsByIds(ids: readonly (string | number)[]): Promise<Conversation[]> {
  const answers = await Promise.allSettled(ids.map(historyApi.conversation))
  return answers.flatMap(answer => (answer.status === 'fulfilled' ? [answer.value] : []))
}
