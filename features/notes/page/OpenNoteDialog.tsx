import { cn } from '@/core/cn'
import type { Contact } from '@/features/contacts/contactRecords'
import { Button } from '@/ui/controls/Button'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '@/ui/overlays/Dialog'
import { NoteItem } from '../NoteItem'
import type { Note } from '../noteRecords'
import { ItemCard } from './ItemPreview'
import { useNoteSource } from './noteSources'

interface OpenNoteDialogProps {
  note: Note
  isEditing: boolean
  contact: Contact | undefined
  canOpenTasks: boolean
  onOpenSource(note: Note): void
  onClose(): void
}

/** A whole note, with what it is attached to. */
export function OpenNoteDialog(props: OpenNoteDialogProps) {
  const { note, isEditing, contact, canOpenTasks, onOpenSource, onClose } = props
  const isItem = note.refType === 'conversation_item'
  const { Icon, word, name, canOpen } = useNoteSource(note, contact, canOpenTasks)
  const openSource = () => {
    onClose()
    onOpenSource(note)
  }
  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent
        className="max-h-[90dvh]"
        onOpenAutoFocus={event => {
          if (!isEditing) return
          // The menu that led here still held the focus when the editor asked for it.
          event.preventDefault()
          ;(event.currentTarget as HTMLElement).querySelector('textarea')?.focus()
        }}
      >
        <DialogHeader className="relative">
          <DialogTitle className={cn('wrap-anywhere', isItem && 'pr-28')}>{note.title || 'Note'}</DialogTitle>
          <DialogDescription className="sr-only">
            Full note, with attachments and edit/delete actions
          </DialogDescription>
          {isItem && (
            <Button
              variant="link"
              size="sm"
              onClick={openSource}
              className="absolute -top-1.5 right-8 [--button-padding:4px]"
            >
              Open in inbox
            </Button>
          )}
        </DialogHeader>
        {isItem ? (
          <ItemCard key={note.refId} id={note.refId} />
        ) : (
          <div className="flex min-w-0 items-center gap-3 rounded-xl bg-card p-3 shadow-card ring-1 ring-border">
            <Icon className="size-5 shrink-0 text-muted-foreground" />
            <div className="min-w-0 flex-1">
              <div className="truncate font-medium">{name ?? word}</div>
              <div className="text-xs text-muted-foreground">
                {name ? word : note.refType === 'general' ? 'Not attached to anything' : 'Attached object'}
              </div>
            </div>
            {canOpen && (
              <Button variant="outline" size="sm" onClick={openSource}>
                Open
              </Button>
            )}
          </div>
        )}
        <NoteItem key={`${note.id} ${isEditing}`} note={note} initialEditing={isEditing} />
      </DialogContent>
    </Dialog>
  )
}
