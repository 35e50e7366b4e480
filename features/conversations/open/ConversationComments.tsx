import { Ellipsis } from 'lucide-react'
import { cn } from '@/core/cn'
import { counted } from '@/core/text/counted'
import { selectNoteBucket, useNotesStore } from '@/features/notes/notesStore'
import { useHasNoteDraft } from '@/features/notes/useNewNote'
import { CommentComposer } from './CommentComposer'
import { CommentTime, ConversationCommentItem } from './ConversationCommentItem'

interface ConversationCommentsProps {
  itemId: number
  isOutbound: boolean
  /** How often the user has asked for the box to write a note; 0 once it is closed. */
  requests: number
  onClose(): void
}

/** The notes of the team on one call or text, hung below its card. */
export function ConversationComments(props: ConversationCommentsProps) {
  const { itemId, isOutbound, requests, onClose } = props
  const notes = useNotesStore(s => selectNoteBucket('conversation_item', itemId)(s).items)
  const hasDraft = useHasNoteDraft({ refType: 'conversation_item', refId: String(itemId) })
  const hasNotes = notes.length > 0
  if (!hasNotes && requests === 0 && !hasDraft) return null

  return (
    <div className={cn('mt-2 flex', isOutbound ? 'justify-end pr-9' : 'pl-9')}>
      <section
        aria-label="Notes"
        className={cn(
          'relative w-95 max-w-full rounded-xl bg-card text-ui ring-1',
          'before:absolute before:-top-2 before:h-2 before:w-px',
          isOutbound ? 'before:right-6' : 'before:left-6',
          hasNotes
            ? 'ring-border before:bg-border'
            : 'ring-hold/30 before:bg-hold/30 focus-within:ring-hold/70',
        )}
      >
        {hasNotes && (
          <header className="group/when flex items-center gap-1.5 px-3 pt-2 text-2xs text-muted-foreground">
            <b className="font-semibold text-foreground">{counted(notes.length, 'note')}</b>
            <CommentTime time={notes.at(-1)!.createdAt} />
            <Ellipsis className="ml-auto size-3.5" />
          </header>
        )}
        {hasNotes && (
          <ul>
            {notes.toReversed().map(note => (
              <ConversationCommentItem key={note.id} note={note} />
            ))}
          </ul>
        )}
        <CommentComposer
          itemId={itemId}
          isClosable={!hasNotes}
          requests={requests}
          onClose={onClose}
          className={cn(hasNotes && 'm-1.5 rounded-lg ring-1 ring-hold/30 focus-within:ring-hold/70')}
        />
      </section>
    </div>
  )
}
