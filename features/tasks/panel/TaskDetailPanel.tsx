import { lazy, Suspense, useEffect, useState } from 'react'
import { useLocation, useNavigate } from 'react-router'
import { useTaskDraftStore } from '../taskDraft'
import { openTask } from '../taskLinks'
import { useTasksStore } from '../tasksStore'

const TaskSheet = lazy(() => import('./TaskSheet'))

/** The open task, or the new one that is not saved yet, over whatever screen is shown. */
export function TaskDetailPanel() {
  const isTaskOpen = useTasksStore(s => s.selectedTaskId !== null)
  const isDraftOpen = useTaskDraftStore(s => s.draft !== null)
  const [isWide, setWide] = useState(false)
  useTaskInAddress()
  useEffect(() => {
    if (isTaskOpen) useTaskDraftStore.getState().discard()
  }, [isTaskOpen])
  return (
    (isTaskOpen || isDraftOpen) && (
      <Suspense>
        <TaskSheet isWide={isWide} onWidthChange={setWide} />
      </Suspense>
    )
  )
}

/** Links and notices name the task to open in the address of the tasks page. */
function useTaskInAddress(): void {
  const { pathname, search } = useLocation()
  const navigate = useNavigate()
  const taskId = pathname === '/tasks' ? new URLSearchParams(search).get('taskId') : null
  useEffect(() => {
    if (!taskId) return
    openTask(taskId)
    void navigate('/tasks', { replace: true })
  }, [taskId, navigate])
}
