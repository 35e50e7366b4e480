import type { HistoryQuery } from './historyClient'
import type { ConversationItem } from './historyRecords'
import { threadLoader } from './historyThread'

/** What else happened between the two numbers of a selected call or text: the panel beside the list shows it. */
export interface SideThread {
  conversationItems: ConversationItem[]
  conversationItemsLoading: boolean
  conversationItemsError: string | null
  conversationItemsCursorOlder: number | null
  conversationItemsCursorNewer: number | null
  hasMoreOlderItems: boolean
  hasMoreNewerItems: boolean

  fetchOlderConversationItems(): Promise<void>
  fetchNewerConversationItems(): Promise<void>
  resetConversationItems(): void
}

export const noSideThread = {
  conversationItems: [],
  conversationItemsLoading: false,
  conversationItemsError: null,
  conversationItemsCursorOlder: null,
  conversationItemsCursorNewer: null,
  hasMoreOlderItems: true,
  hasMoreNewerItems: true,
}

/** The part of a store that loads it. `ask` gives null while nothing is selected. */
export function sideThread<State extends SideThread>(
  get: () => State,
  set: (changes: Partial<SideThread>) => void,
  ask: (state: State) => HistoryQuery | null,
) {
  const thread = threadLoader<SideThread>(
    {
      items: 'conversationItems',
      loading: 'conversationItemsLoading',
      error: 'conversationItemsError',
      oldest: 'conversationItemsCursorOlder',
      newest: 'conversationItemsCursorNewer',
      hasOlder: 'hasMoreOlderItems',
      hasNewer: 'hasMoreNewerItems',
    },
    get,
    set,
  )
  const actions = {
    async fetchOlderConversationItems() {
      const query = ask(get())
      if (query && get().conversationItemsCursorOlder !== null) {
        await thread.older(query, 'Failed to fetch older items')
      }
    },

    async fetchNewerConversationItems() {
      const query = ask(get())
      if (query) await thread.newer(query, 'Failed to fetch newer items')
    },

    resetConversationItems() {
      thread.reset()
      set({ hasMoreNewerItems: true })
    },
  }
  return { thread, actions }
}
