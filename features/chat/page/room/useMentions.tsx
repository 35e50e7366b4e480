import { Mention } from '@tiptap/extension-mention'
import type { SuggestionProps } from '@tiptap/suggestion'
import { useEffect, useRef, useState } from 'react'
import type { User } from '@/core/services/records'
import { userDisplayName } from '@/core/text/text'
import { matchesUser } from '@/features/directory/matchesUser'
import { CompanyUserAvatar } from '@/features/directory/UserAvatar'
import { useSuggestions } from '@/ui/lists/useSuggestions'
import { Popover, PopoverAnchor, PopoverContent } from '@/ui/overlays/Popover'

type Asked = SuggestionProps<User, { id: string; label: string }>

/** Offers the room's members after an "@". */
export function useMentions(members: readonly User[]) {
  const latest = useRef(members)
  useEffect(() => {
    latest.current = members
  })
  const [asked, setAsked] = useState<Asked | null>(null)
  const [mention] = useState(() =>
    Mention.configure({
      suggestion: {
        items: ({ query }) => latest.current.filter(member => matchesUser(member, query)),
        render: () => ({ onStart: setAsked, onUpdate: setAsked, onExit: () => setAsked(null) }),
      },
    }),
  )
  const found = asked?.items ?? []
  const isOpen = found.length > 0
  const list = useSuggestions({
    label: 'Mention a member',
    items: found,
    keyOf: ({ uuid }) => uuid,
    text: asked?.query ?? '',
    isOpen,
    onChoose: member => asked?.command({ id: member.uuid, label: userDisplayName(member) }),
    marksFirst: true,
    takesTab: true,
  })
  const menu = isOpen && <MentionMenu place={asked?.clientRect?.()} found={found} list={list} />
  // Before the editor hears of a key.
  return { mention, menu, onKeyDownCapture: list.takeKey }
}

interface MentionMenuProps {
  place: DOMRect | null | undefined
  found: readonly User[]
  list: Pick<ReturnType<typeof useSuggestions>, 'listProps' | 'optionProps'>
}

function MentionMenu({ place, found, list }: MentionMenuProps) {
  return (
    <Popover open>
      <PopoverAnchor
        className="fixed w-0"
        style={{ left: place?.left, top: place?.top, height: place?.height }}
      />
      <PopoverContent
        side="top"
        align="start"
        {...list.listProps}
        className="max-h-52 w-60 overflow-y-auto p-1"
        onOpenAutoFocus={event => event.preventDefault()}
        onCloseAutoFocus={event => event.preventDefault()}
        // The editor closes the list, and only the list.
        onEscapeKeyDown={event => event.preventDefault()}
      >
        {found.map((member, index) => (
          <div
            key={member.uuid}
            {...list.optionProps(index)}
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
