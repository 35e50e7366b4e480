import { LoaderCircle, TriangleAlert } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { Button } from '@/ui/Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogTitle } from '@/ui/Dialog'
import type { Task } from '../taskRecords'
import { useTasksStore } from '../tasksStore'

/** Asks before a task goes for good. */
export function DeleteTaskDialog({ task, onClose }: { task: Task; onClose(): void }) {
  const [isDeleting, setDeleting] = useState(false)
  const { id, title, subtaskCount } = task

  async function deleteTask() {
    setDeleting(true)
    if (!(await useTasksStore.getState().removeTask(id))) {
      toast.error(useTasksStore.getState().error || 'Could not delete the task.')
    }
    onClose()
  }
  return (
    <Dialog open onOpenChange={() => !isDeleting && onClose()}>
      <DialogContent showCloseButton={false} className="max-w-sm">
        <div className="flex gap-3">
          <span className="flex size-9 shrink-0 items-center justify-center rounded-full bg-destructive/12 text-destructive">
            <TriangleAlert className="size-4" />
          </span>
          <div className="flex min-w-0 flex-col gap-1">
            <DialogTitle>Delete task</DialogTitle>
            <DialogDescription className="wrap-anywhere">
              Are you sure you want to delete <strong className="text-foreground">{title}</strong>?
              {subtaskCount > 0 &&
                ` Its ${subtaskCount} subtask${subtaskCount > 1 ? 's' : ''} will be deleted too.`}{' '}
              This cannot be undone.
            </DialogDescription>
          </div>
        </div>
        <DialogFooter>
          <Button variant="secondary" size="sm" disabled={isDeleting} onClick={onClose}>
            Cancel
          </Button>
          <Button variant="destructive" size="sm" disabled={isDeleting} onClick={deleteTask}>
            {isDeleting && <LoaderCircle className="animate-spin" />}
            Delete
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
