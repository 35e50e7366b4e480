import { Paperclip } from 'lucide-react'
import { lazy, Suspense } from 'react'
import { FileButton } from '@/ui/controls/FileButton'
import { useTaskPermission } from '../taskPermissionsStore'
import { TaskAttachments } from './attachments/TaskAttachments'
import { chooseFiles } from './attachments/uploadAttachments'

const TaskRichEditor = lazy(() => import('../editor/TaskRichEditor'))

interface TaskDescriptionProps {
  /** None while the task is new: it has no files then. */
  taskId?: string
  /** HTML. */
  content: string
  onChange(html: string): void
}

export function TaskDescription({ taskId, content, onChange }: TaskDescriptionProps) {
  const canUpdate = useTaskPermission('task.update')
  const attach = taskId && canUpdate ? (files: readonly File[]) => chooseFiles(taskId, files) : undefined
  return (
    <section aria-label="Description" className="flex flex-col gap-1">
      <h3 className="font-semibold">Description</h3>
      <Suspense fallback={<div className="min-h-24 animate-pulse rounded-md bg-muted" />}>
        <TaskRichEditor
          content={content}
          onChange={onChange}
          onFiles={attach}
          toolbarEnd={
            attach && (
              <FileButton label="Attach files" multiple onChoose={attach} className="rounded-md">
                <Paperclip />
              </FileButton>
            )
          }
          footer={taskId && <TaskAttachments taskId={taskId} canEdit={attach !== undefined} />}
        />
      </Suspense>
    </section>
  )
}
