import {
  type ComponentProps,
  type KeyboardEvent,
  type RefObject,
  useEffect,
  useId,
  useMemo,
  useRef,
  useState,
} from 'react'
import { cn } from '@/core/cn'
import { typeInto } from '@/core/typeInto'
import { Avatar } from '@/ui/Avatar'
import { Textarea } from '@/ui/controls/Textarea'
import { useGrowingList } from '@/ui/lists/useGrowingList'
import { Popover, PopoverAnchor, PopoverContent } from '@/ui/overlays/Popover'
import { useContactsStore } from './contactsStore'
import { type MentionCandidate, mentionCandidates } from './mentionCandidates'

interface MentionTextareaProps extends Omit<ComponentProps<'textarea'>, 'value' | 'onChange' | 'ref'> {
  value: string
  onChange(text: string): void
  ref?: RefObject<HTMLTextAreaElement | null>
}

/** The "@" and the letters after it, up to the caret. */
interface Mention {
  query: string
  start: number
  end: number
}

function mentionBefore(text: string, caret: number): Mention | null {
  const query = /@([\p{L}\p{N}_]*)$/u.exec(text.slice(0, caret))?.[1]
  return query === undefined ? null : { query, start: caret - query.length - 1, end: caret }
}

/** A text box that offers the contacts after an "@". What it writes is plain text. */
export function MentionTextarea({
  value,
  onChange,
  onKeyDown,
  ref,
  className,
  ...rest
}: MentionTextareaProps) {
  const own = useRef<HTMLTextAreaElement>(null)
  const box = ref ?? own
  const listId = useId()
  const [mention, setMention] = useState<Mention | null>(null)
  /** Marked with the arrow keys; none as long as the user only types, so that Enter still sends. */
  const [marked, setMarked] = useState<number | null>(null)
  const query = mention?.query.toLowerCase()
  const contacts = useContactsStore(s => s.groupedContacts)
  const found = useMemo(
    () =>
      query === undefined
        ? []
        : mentionCandidates(contacts).filter(({ searched }) => searched.includes(query)),
    [contacts, query],
  )

  function open(next: Mention | null) {
    setMention(next)
    setMarked(null)
  }

  const isOpen = mention !== null
  useEffect(() => {
    const { groupedContacts, fetchGroupedContacts } = useContactsStore.getState()
    if (isOpen && Object.keys(groupedContacts).length === 0) void fetchGroupedContacts()
  }, [isOpen])

  function choose({ name }: MentionCandidate) {
    if (mention && box.current) typeInto(box.current, `@${name} `, mention.start, mention.end)
    open(null)
  }

  function steer(event: KeyboardEvent<HTMLTextAreaElement>) {
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
    const chosen = marked === null ? undefined : found[marked]
    if (step && found.length > 0) {
      const from = marked ?? (step > 0 ? -1 : found.length)
      setMarked((from + step + found.length) % found.length)
    } else if (chosen && (event.key === 'Enter' || event.key === 'Tab')) choose(chosen)
    else if (event.key === 'Escape') open(null)
    else return onKeyDown?.(event)
    event.preventDefault()
    event.stopPropagation()
  }

  return (
    <Popover open={isOpen} onOpenChange={stays => !stays && open(null)}>
      <PopoverAnchor asChild>
        <Textarea
          ref={box}
          value={value}
          aria-autocomplete="list"
          aria-controls={isOpen ? listId : undefined}
          aria-activedescendant={marked === null ? undefined : `${listId}-${marked}`}
          onChange={({ target }) => {
            onChange(target.value)
            open(mentionBefore(target.value, target.selectionStart))
          }}
          onKeyDown={isOpen ? steer : onKeyDown}
          className={cn('min-h-20', className)}
          {...rest}
        />
      </PopoverAnchor>
      <PopoverContent
        align="start"
        sideOffset={5}
        className="w-60 p-1"
        onOpenAutoFocus={event => event.preventDefault()}
        onCloseAutoFocus={event => event.preventDefault()}
        // The text box closes the list, and only the list.
        onEscapeKeyDown={event => event.preventDefault()}
      >
        <MentionList id={listId} key={query} found={found} marked={marked} onChoose={choose} />
      </PopoverContent>
    </Popover>
  )
}

interface MentionListProps {
  id: string
  found: readonly MentionCandidate[]
  marked: number | null
  onChoose(candidate: MentionCandidate): void
}

function MentionList({ id, found, marked, onChoose }: MentionListProps) {
  const list = useRef<HTMLDivElement>(null)
  const { shown, onScroll } = useGrowingList(found, (marked ?? 0) + 1)

  useEffect(() => {
    if (marked !== null)
      list.current?.querySelector('[aria-selected=true]')?.scrollIntoView({ block: 'nearest' })
  }, [marked])

  return (
    <div
      ref={list}
      id={id}
      role="listbox"
      aria-label="Mention User"
      onScroll={onScroll}
      className="max-h-[190px] overflow-y-auto"
    >
      <div className="px-2 py-1 text-2xs font-medium text-muted-foreground">Mention User</div>
      {found.length === 0 && (
        <p className="px-2 py-3 text-center text-ui text-muted-foreground">No users found.</p>
      )}
      {shown.map((candidate, index) => (
        // biome-ignore lint/a11y/useKeyWithClickEvents: the keys are those of the text box
        <div
          key={candidate.id}
          id={`${id}-${index}`}
          role="option"
          tabIndex={-1}
          aria-selected={index === marked}
          // The text box keeps the focus and its caret.
          onPointerDown={event => event.preventDefault()}
          onMouseDown={event => event.preventDefault()}
          onClick={() => onChoose(candidate)}
          className="flex h-8 cursor-default items-center gap-2 rounded px-2 text-ui hover:bg-accent aria-selected:bg-accent"
        >
          <Avatar name={candidate.name} imageUrl={candidate.avatar} colorSeed={candidate.id} size="xs" />
          <span className="truncate">{candidate.name}</span>
        </div>
      ))}
    </div>
  )
}
