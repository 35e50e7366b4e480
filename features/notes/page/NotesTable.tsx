import { useVirtualizer } from '@tanstack/react-virtual'
import { StickyNote } from 'lucide-react'
import { type ReactNode, useRef, useState } from 'react'
import { cn } from '@/core/cn'
import type { Contact } from '@/features/contacts/contactRecords'
import { EmptyState } from '@/ui/EmptyState'
import { LoadFailure } from '@/ui/LoadFailure'
import { moveFocus } from '@/ui/lists/moveFocus'
import { NATIVE_TABLE_HEADER_CLASS, NATIVE_TH_CLASS } from '@/ui/native'
import { Skeleton } from '@/ui/Skeleton'
import { MoreNotes } from '../MoreNotes'
import type { Note } from '../noteRecords'
import { NoteRow, type NoteRowActions } from './NoteRow'

const ROW_HEIGHT = 48
/** All the height that the heading leaves. */
const belowHead = 'min-h-[calc(100%-28px)]'

interface NotesTableProps {
  notes: readonly Note[]
  loading: boolean
  loadingMore: boolean
  hasNext: boolean
  error: string | null
  emptyText: string
  getContact(id: string): Contact | undefined
  canOpenTasks: boolean
  actions: NoteRowActions
  onLoadMore(): void
  onRetry?(): void
}

/** Draws the rows in sight; the arrow keys move between them. */
export function NotesTable(props: NotesTableProps) {
  const { notes, loading, loadingMore, hasNext, error, emptyText, onLoadMore, onRetry } = props
  const scroller = useRef<HTMLDivElement>(null)
  const [focusedId, setFocusedId] = useState<string | null>(null)
  const list = useVirtualizer({
    count: notes.length,
    getScrollElement: () => scroller.current,
    estimateSize: () => ROW_HEIGHT,
    overscan: 8,
  })
  const drawn = list.getVirtualItems()
  const above = drawn[0]?.start ?? 0
  const below = list.getTotalSize() - (drawn.at(-1)?.end ?? 0)
  const isFocusedDrawn = drawn.some(({ index }) => notes[index]?.id === focusedId)

  return (
    <div ref={scroller} className="@container min-h-0 flex-1 overflow-auto">
      <table aria-rowcount={notes.length + 1} className="w-full table-fixed border-separate border-spacing-0">
        <thead>
          <tr>
            <Heading className="pl-4 md:pl-6">Note</Heading>
            <Heading className="w-[38%] @2xl:w-[24%]">Attached to</Heading>
            <Heading className="w-[17%] @max-2xl:hidden">Author</Heading>
            <Heading className="w-41 @max-2xl:hidden">Created</Heading>
            <Heading className="w-13">
              <span className="sr-only">Actions</span>
            </Heading>
          </tr>
        </thead>
        <tbody
          onKeyDown={event => moveFocus(event, 'tr[data-note]')}
          onFocus={({ target }) => setFocusedId(target.closest('tr')?.dataset.note ?? null)}
        >
          {above > 0 && <Gap height={above} />}
          {drawn.map(({ index }) => {
            const note = notes[index]!
            return (
              <NoteRow
                key={note.id}
                note={note}
                position={index + 1}
                contact={note.refType === 'contact' ? props.getContact(note.refId) : undefined}
                canOpenTasks={props.canOpenTasks}
                isTabStop={isFocusedDrawn ? note.id === focusedId : index === drawn[0]?.index}
                actions={props.actions}
              />
            )
          })}
          {below > 0 && <Gap height={below} />}
          {notes.length === 0 && loading && <Placeholders />}
        </tbody>
      </table>
      {notes.length === 0 &&
        !loading &&
        (error ? (
          <LoadFailure reason={error} onRetry={onRetry} className={belowHead} />
        ) : (
          <EmptyState icon={<StickyNote />} title={emptyText} className={belowHead} />
        ))}
      {hasNext && !loading && <MoreNotes isLoading={loadingMore} error={error} onLoad={onLoadMore} />}
    </div>
  )
}

function Heading({ className, children }: { className?: string; children: ReactNode }) {
  return (
    <th scope="col" className={cn(NATIVE_TABLE_HEADER_CLASS, NATIVE_TH_CLASS, className)}>
      {children}
    </th>
  )
}

/** Stands for the rows that are out of sight. */
function Gap({ height }: { height: number }) {
  return (
    <tr aria-hidden>
      {/* Not across all columns: where some are hidden, it would make new ones in their place. */}
      <td className="p-0" style={{ height }} />
    </tr>
  )
}

function Placeholders() {
  return Array.from({ length: 8 }, (_, row) => (
    <tr key={row} aria-hidden className="h-12 animate-late">
      <td className="pr-3 pl-4 md:pl-6">
        <Skeleton className="h-3 w-4/5" />
      </td>
      <td className="px-3">
        <Skeleton className="h-3 w-28 max-w-full" />
      </td>
      <td className="px-3 @max-2xl:hidden">
        <Skeleton className="h-3 w-24" />
      </td>
      <td className="px-3 @max-2xl:hidden">
        <Skeleton className="h-3 w-16" />
      </td>
      <td />
    </tr>
  ))
}
