import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { persistOptions } from '@/core/persistedStore'
import { ALL_NAV_IDS, inNavOrder } from './navItems'

interface SidebarState {
  /** Destinations the user wants to see, always in the order of the navigation. */
  visibleIds: string[]
  isExpanded: boolean
  addItem(id: string): void
  removeItem(id: string): void
  toggleExpanded(): void
  setExpanded(isExpanded: boolean): void
  reset(): void
}

type Kept = Pick<SidebarState, 'visibleIds' | 'isExpanded'>

// They joined the program after the first stored sidebars, whose owners never chose to hide them.
const newcomers = ['email', 'tasks', 'team', 'calendar', 'analytics', 'notes']
const roomKinds = ['direct', 'channels', 'departments']

/** Brings a sidebar of an older build up to date. */
export function migrateSidebar(stored: unknown): Kept {
  const { visibleIds, isExpanded } = (stored ?? {}) as Partial<Record<keyof Kept, unknown>>
  const ids = Array.isArray(visibleIds)
    ? visibleIds.flatMap(id => (id === 'chats' ? roomKinds : [id]))
    : ALL_NAV_IDS
  return {
    visibleIds: inNavOrder([...ids, ...newcomers]),
    isExpanded: typeof isExpanded === 'boolean' ? isExpanded : true,
  }
}

export const useSidebarStore = create<SidebarState>()(
  persist(
    set => ({
      visibleIds: [...ALL_NAV_IDS],
      isExpanded: true,
      addItem: id =>
        set(s => (s.visibleIds.includes(id) ? s : { visibleIds: inNavOrder([...s.visibleIds, id]) })),
      removeItem: id => set(s => ({ visibleIds: s.visibleIds.filter(other => other !== id) })),
      toggleExpanded: () => set(s => ({ isExpanded: !s.isExpanded })),
      setExpanded: isExpanded => set({ isExpanded }),
      reset: () => set({ visibleIds: [...ALL_NAV_IDS] }),
    }),
    persistOptions<SidebarState, Kept>({
      name: 'marnu-sidebar-config',
      version: 9,
      partialize: ({ visibleIds, isExpanded }) => ({ visibleIds, isExpanded }),
      migrate: migrateSidebar,
    }),
  ),
)
