import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { persistOptions } from '@/core/persistedStore'

export type TasksViewMode = 'board' | 'list'

interface TasksViewState {
  mode: TasksViewMode
  setMode(mode: TasksViewMode): void
}

/** How the tasks page shows a board, kept over restarts. */
export const useTasksViewStore = create<TasksViewState>()(
  persist(
    set => ({ mode: 'board', setMode: mode => set({ mode }) }),
    persistOptions<TasksViewState, Pick<TasksViewState, 'mode'>>({
      name: 'marnu-tasks-view',
      version: 1,
      partialize: ({ mode }) => ({ mode }),
    }),
  ),
)
