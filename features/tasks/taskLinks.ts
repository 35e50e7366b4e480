declare global {
  interface WindowEventMap {
    /** Asks the program to open a task. */
    'marnu:open-task': CustomEvent<{ taskId?: string } | undefined>
  }
}

export const OPEN_TASK_EVENT = 'marnu:open-task'

export function buildTaskOpenPath(taskId: string): string {
  return `/tasks?taskId=${encodeURIComponent(taskId)}`
}

/** Shows a task from any screen; the frame around the screens leads there. */
export function openTask(taskId: string): void {
  window.dispatchEvent(new CustomEvent(OPEN_TASK_EVENT, { detail: { taskId } }))
}
