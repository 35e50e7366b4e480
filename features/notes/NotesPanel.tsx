import { CircleAlert, LoaderCircle, StickyNote } from 'lucide-react'
import { type ReactNode, useEffect } from 'react'
import { cn } from '@/core/cn'
import { useUsersStore } from '@/features/directory/usersStore'
import { Button } from '@/ui/controls/Button'
import { MoreNotes } from './MoreNotes'
import { NoteComposer } from './NoteComposer'
import { NoteItem } from './NoteItem'
import type { NoteReference } from './noteRecords'
import { selectNoteBucket, useNotesStore } from './notesStore'

interface NotesPanelProps extends NoteReference {
  className?: string
  /** What an empty list says. */
  emptyHint?: string
  /** Compact scrolls inside the height it is given. */
  variant?: 'default' | 'compact'
}

/** The notes of one thing, with room to write another. The id is empty while the thing is not saved yet. */
export function NotesPanel(props: NotesPanelProps) {
  const { refType, refId, className, emptyHint = 'No notes yet', variant = 'default' } = props
  const totalItems = useNotesStore(s => selectNoteBucket(refType, refId)(s).totalItems)
  useEffect(() => {
    void useUsersStore.getState().fetchAllUsers()
  }, [])
  useEffect(() => {
    if (refId) void useNotesStore.getState().load(refType, refId)
  }, [refType, refId])

  const isCompact = variant === 'compact'
  return (
    <section aria-label="Notes" className={cn('flex min-h-0 flex-col gap-3', className)}>
      {isCompact ? (
        <header className="flex shrink-0 items-center gap-2">
          <StickyNote className="size-4 text-muted-foreground" />
          <h3 className="font-semibold">Notes</h3>
          {totalItems > 0 && (
            <span className="rounded-full bg-foreground/8 px-1.5 text-2xs text-muted-foreground tabular-nums">
              {totalItems}
            </span>
          )}
        </header>
      ) : (
        <h3 className="font-semibold">
          Notes
          {totalItems > 0 && (
            <span className="font-normal text-muted-foreground tabular-nums"> · {totalItems}</span>
          )}
        </h3>
      )}
      {refId ? (
        // The room at the sides is for the shadows and focus rings of the cards.
        <div
          className={cn('flex flex-col gap-3', isCompact && '-mx-1 min-h-0 overflow-y-auto px-1 pt-px pb-1')}
        >
          <NoteComposer refType={refType} refId={refId} compact={isCompact} className="shrink-0" />
          <Notes refType={refType} refId={refId} emptyHint={emptyHint} />
        </div>
      ) : (
        <p className="text-xs text-muted-foreground">Save this first to add notes.</p>
      )}
    </section>
  )
}

function Notes({ refType, refId, emptyHint }: NoteReference & { emptyHint: string }) {
  const { items, loading, error, hasNext } = useNotesStore(selectNoteBucket(refType, refId))
  const { load, loadMore } = useNotesStore.getState()
  if (items.length === 0) {
    if (loading) {
      return (
        <Hint>
          <LoaderCircle aria-label="Loading" className="size-4 animate-spin" />
        </Hint>
      )
    }
    if (error) {
      return (
        <Hint role="alert">
          <CircleAlert className="size-5 text-destructive" />
          {error}
          <Button variant="outline" size="sm" onClick={() => load(refType, refId, { force: true })}>
            Try again
          </Button>
        </Hint>
      )
    }
    return <Hint>{emptyHint}</Hint>
  }
  return (
    <>
      {items.map(note => (
        // Long lists draw only what is near; the others keep the height they had.
        <div
          key={note.id}
          className="-m-1 shrink-0 p-1 [contain-intrinsic-size:auto_5rem] [content-visibility:auto]"
        >
          <NoteItem note={note} />
        </div>
      ))}
      {hasNext && <MoreNotes isLoading={loading} error={error} onLoad={() => loadMore(refType, refId)} />}
    </>
  )
}

function Hint({ role, children }: { role?: 'alert'; children: ReactNode }) {
  return (
    <div
      role={role}
      className="flex flex-col items-center gap-2 py-4 text-center text-xs text-muted-foreground"
    >
      {children}
    </div>
  )
}
