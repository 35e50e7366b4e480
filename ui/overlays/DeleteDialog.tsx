import { LoaderCircle, TriangleAlert } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { Button } from '../controls/Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogTitle } from './Dialog'

interface DeleteDialogProps {
  title: string
  /** What the button says, and what it says while it works. */
  action?: string
  running?: string
  /** What will be gone. */
  children: ReactNode
  /** Tells the user itself when it fails. */
  onDelete(): Promise<void>
  onClose(): void
}

/** Asks before something goes for good. While it goes, the dialog stays. */
export function DeleteDialog({
  title,
  action = 'Delete',
  running = 'Deleting…',
  children,
  onDelete,
  onClose,
}: DeleteDialogProps) {
  const [isDeleting, setDeleting] = useState(false)

  async function confirm() {
    setDeleting(true)
    await onDelete()
    setDeleting(false)
  }

  return (
    <Dialog open onOpenChange={() => !isDeleting && onClose()}>
      <DialogContent showCloseButton={false} className="max-w-sm">
        <div className="flex gap-3">
          <span className="flex size-9 shrink-0 items-center justify-center rounded-full bg-destructive/12 text-destructive">
            <TriangleAlert className="size-4" />
          </span>
          <div className="flex min-w-0 flex-col gap-1">
            <DialogTitle>{title}</DialogTitle>
            <DialogDescription className="wrap-anywhere">{children}</DialogDescription>
          </div>
        </div>
        <DialogFooter>
          <Button variant="secondary" size="sm" disabled={isDeleting} onClick={onClose}>
            Cancel
          </Button>
          <Button variant="destructive" size="sm" disabled={isDeleting} onClick={confirm}>
            {isDeleting && <LoaderCircle className="animate-spin" />}
            {isDeleting ? running : action}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
