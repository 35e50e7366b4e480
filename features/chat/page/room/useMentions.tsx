import { Mention } from '@tiptap/extension-mention'
import type { SuggestionProps } from '@tiptap/suggestion'
import { type KeyboardEvent, useEffect, useRef, useState } from 'react'
import type { User } from '@/core/services/records'
import { userDisplayName } from '@/core/text/text'
import { matchesUser } from '@/features/directory/matchesUser'
import { CompanyUserAvatar } from '@/features/directory/UserAvatar'
import { Popover, PopoverAnchor, PopoverContent } from '@/ui/overlays/Popover'

type Asked = SuggestionProps<User, { id: string; label: string }>

/** Offers the room's members after an "@". */
export function useMentions(members: readonly User[]) {
  const latest = useRef(members)
  useEffect(() => {
    latest.current = members
  })
  const [asked, setAsked] = useState<Asked | null>(null)
  const [marked, setMarked] = useState(0)
  const [mention] = useState(() => {
    const ask = (next: Asked | null) => {
      setAsked(next)
      setMarked(0)
    }
    return Mention.configure({
      suggestion: {
        items: ({ query }) => latest.current.filter(member => matchesUser(member, query)),
        render: () => ({ onStart: ask, onUpdate: ask, onExit: () => ask(null) }),
      },
    })
  })
  const found = asked?.items ?? []
  const choose = (member: User) => asked?.command({ id: member.uuid, label: userDisplayName(member) })

  /** Before the editor hears of a key. */
  function onKeyDownCapture(event: KeyboardEvent) {
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
    const chosen = found[marked]
    if (!chosen || event.nativeEvent.isComposing) return
    if (step) setMarked((marked + step + found.length) % found.length)
    else if (event.key === 'Enter' || event.key === 'Tab') choose(chosen)
    else return
    event.preventDefault()
    event.stopPropagation()
  }

  const menu = asked && found.length > 0 && (
    <MentionMenu place={asked.clientRect?.()} found={found} marked={marked} onChoose={choose} />
  )
  return { mention, menu, onKeyDownCapture }
}

interface MentionMenuProps {
  place: DOMRect | null | undefined
  found: readonly User[]
  marked: number
  onChoose(member: User): void
}

function MentionMenu({ place, found, marked, onChoose }: MentionMenuProps) {
  const list = useRef<HTMLDivElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: follows the mark
  useEffect(() => {
    list.current?.querySelector('[aria-selected=true]')?.scrollIntoView({ block: 'nearest' })
  }, [marked])
  return (
    <Popover open>
      <PopoverAnchor
        className="fixed w-0"
        style={{ left: place?.left, top: place?.top, height: place?.height }}
      />
      <PopoverContent
        ref={list}
        side="top"
        align="start"
        role="listbox"
        aria-label="Mention a member"
        className="max-h-52 w-60 overflow-y-auto p-1"
        onOpenAutoFocus={event => event.preventDefault()}
        onCloseAutoFocus={event => event.preventDefault()}
        // The editor closes the list, and only the list.
        onEscapeKeyDown={event => event.preventDefault()}
      >
        {found.map((member, index) => (
          // biome-ignore lint/a11y/useKeyWithClickEvents: the keys are those of the editor
          <div
            key={member.uuid}
            role="option"
            tabIndex={-1}
            aria-selected={index === marked}
            // The editor keeps the focus and its caret.
            onMouseDown={event => event.preventDefault()}
            onClick={() => onChoose(member)}
            className="flex h-8 cursor-default items-center gap-2 rounded px-2 hover:bg-accent aria-selected:bg-accent"
          >
            <CompanyUserAvatar uuid={member.uuid} size="xs" />
            <span className="truncate">{userDisplayName(member)}</span>
          </div>
        ))}
      </PopoverContent>
    </Popover>
  )
}
