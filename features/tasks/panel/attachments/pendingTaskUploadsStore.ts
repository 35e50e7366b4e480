import { create } from 'zustand'
import { appBus } from '@/core/appBus'

/** A chosen file that waits for the user to say who may see it. */
export interface PendingTaskUpload {
  key: string
  file: File
  /** From 0 to 1, while it is on its way. */
  progress?: number
}

interface PendingTaskUploadsState {
  /** By task, in the order chosen. */
  byTask: Readonly<Record<string, readonly PendingTaskUpload[]>>
  add(taskId: string, uploads: readonly PendingTaskUpload[]): void
  update(taskId: string, keys: readonly string[], patch: Partial<PendingTaskUpload>): void
  remove(taskId: string, keys: readonly string[]): void
}

export const usePendingTaskUploadsStore = create<PendingTaskUploadsState>()(set => {
  const change = (
    taskId: string,
    apply: (uploads: readonly PendingTaskUpload[]) => readonly PendingTaskUpload[],
  ) => set(({ byTask }) => ({ byTask: { ...byTask, [taskId]: apply(byTask[taskId] ?? []) } }))
  return {
    byTask: {},
    add: (taskId, uploads) => change(taskId, waiting => [...waiting, ...uploads]),
    update: (taskId, keys, patch) =>
      change(taskId, waiting =>
        waiting.map(upload => (keys.includes(upload.key) ? { ...upload, ...patch } : upload)),
      ),
    remove: (taskId, keys) => change(taskId, waiting => waiting.filter(({ key }) => !keys.includes(key))),
  }
})

appBus.on('auth:logout', () => usePendingTaskUploadsStore.setState({ byTask: {} }))
