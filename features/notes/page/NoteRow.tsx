import { Ellipsis, Paperclip } from 'lucide-react'
import { type KeyboardEvent, memo } from 'react'
import { cn } from '@/core/cn'
import { counted } from '@/core/text/counted'
import type { Contact } from '@/features/contacts/contactRecords'
import { CompanyUserAvatar } from '@/features/directory/UserAvatar'
import { useUserName } from '@/features/directory/useUserName'
import { IconButton } from '@/ui/controls/IconButton'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '@/ui/overlays/DropdownMenu'
import { useMayChangeNote } from '../NoteItem'
import { isEditedNote, type Note } from '../noteRecords'
import { CreatedTime, ItemPreview } from './ItemPreview'
import { useNoteSource } from './noteSources'
import { SourceText } from './SourceText'

export interface NoteRowActions {
  open(note: Note): void
  edit(note: Note): void
  askToDelete(note: Note): void
  openSource(note: Note): void
}

interface NoteRowProps {
  note: Note
  /** Its place in the whole list, from 1. */
  position: number
  contact: Contact | undefined
  canOpenTasks: boolean
  /** Whether the Tab key stops at this row. */
  isTabStop: boolean
  /** Has to stay the same, or every row draws itself anew. */
  actions: NoteRowActions
}

const cellClass = 'overflow-hidden px-3 py-1'

export const NoteRow = memo(function NoteRow(props: NoteRowProps) {
  const { note, position, contact, canOpenTasks, isTabStop, actions } = props
  const source = useNoteSource(note, contact, canOpenTasks)
  const author = useUserName(note.userUuid)
  const tabIndex = isTabStop ? 0 : -1
  const fileCount = note.attachments?.length ?? 0

  function openByKey(event: KeyboardEvent) {
    // Keys in the row's buttons and in its menu are theirs.
    if (event.target !== event.currentTarget || !['Enter', ' '].includes(event.key)) return
    event.preventDefault()
    actions.open(note)
  }

  return (
    <tr
      data-note={note.id}
      aria-rowindex={position + 1}
      tabIndex={tabIndex}
      onClick={() => actions.open(note)}
      onKeyDown={openByKey}
      className="group/row h-12 cursor-default outline-none transition-colors hover:bg-foreground/4 focus-visible:ring-2 focus-visible:ring-ring focus-visible:ring-inset"
    >
      <td className={cn(cellClass, 'pl-4 md:pl-6')}>
        <div className="flex items-center gap-2">
          <span className="truncate">
            {note.title && (
              <>
                <span className="font-medium">{note.title}</span>
                <span className="text-muted-foreground"> — </span>
              </>
            )}
            <span className={cn(note.title && 'text-muted-foreground')}>{note.body}</span>
          </span>
          {fileCount > 0 && (
            <span
              title={counted(fileCount, 'attachment')}
              className="inline-flex h-5 shrink-0 items-center gap-1 rounded-full bg-foreground/6 px-1.5 text-2xs text-muted-foreground tabular-nums"
            >
              <Paperclip className="size-3" />
              {fileCount}
            </span>
          )}
        </div>
      </td>
      <td className={cellClass}>
        <button
          type="button"
          tabIndex={tabIndex}
          disabled={!source.canOpen}
          onClick={event => {
            event.stopPropagation()
            actions.openSource(note)
          }}
          className="group/source flex max-w-full rounded outline-none focus-visible:ring-[3px] focus-visible:ring-ring/50"
        >
          {note.refType === 'conversation_item' ? (
            <ItemPreview id={note.refId} />
          ) : (
            <SourceText
              Icon={source.Icon}
              name={source.name ?? source.word}
              detail={source.name && source.word}
            />
          )}
        </button>
      </td>
      <td className={cn(cellClass, '@max-2xl:hidden')}>
        <span className="flex items-center gap-2">
          <CompanyUserAvatar uuid={note.userUuid} size="xs" />
          <span className="truncate">{author}</span>
        </span>
      </td>
      <td className={cn(cellClass, 'text-xs whitespace-nowrap text-muted-foreground @max-2xl:hidden')}>
        <CreatedTime time={note.createdAt} />
        {isEditedNote(note) && <span className="block text-2xs">edited</span>}
      </td>
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: only keeps clicks, also those in the menu, from the row */}
      <td className={cellClass} onClick={event => event.stopPropagation()}>
        <RowMenu note={note} tabIndex={tabIndex} actions={actions} />
      </td>
    </tr>
  )
})

function RowMenu({ note, tabIndex, actions }: { note: Note; tabIndex: number; actions: NoteRowActions }) {
  const mayChange = useMayChangeNote(note)
  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <IconButton
          label="Note actions"
          tabIndex={tabIndex}
          className="opacity-0 group-focus-within/row:opacity-100 group-hover/row:opacity-100 data-[state=open]:opacity-100 pointer-coarse:opacity-100"
        >
          <Ellipsis />
        </IconButton>
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <DropdownMenuItem onSelect={() => actions.open(note)}>Open</DropdownMenuItem>
        {mayChange && (
          <>
            <DropdownMenuItem onSelect={() => actions.edit(note)}>Edit</DropdownMenuItem>
            <DropdownMenuItem variant="destructive" onSelect={() => actions.askToDelete(note)}>
              Delete
            </DropdownMenuItem>
          </>
        )}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
