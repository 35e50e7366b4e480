import { Mention } from '@tiptap/extension-mention'
import { useEffect, useRef, useState } from 'react'
import type { User } from '@/core/services/records'
import { userDisplayName } from '@/core/text/text'
import { matchesUser } from '@/features/directory/matchesUser'
import { CompanyUserAvatar } from '@/features/directory/UserAvatar'
import { useCaretList } from '@/ui/editor/useCaretList'

/** Offers the room's members after an "@". */
export function useMentions(members: readonly User[]) {
  const latest = useRef(members)
  useEffect(() => {
    latest.current = members
  })
  const { suggestion, menu, takeKey } = useCaretList({
    label: 'Mention a member',
    keyOf: ({ uuid }: User) => uuid,
    toChosen: member => ({ id: member.uuid, label: userDisplayName(member) }),
    draw: member => (
      <>
        <CompanyUserAvatar uuid={member.uuid} size="xs" />
        <span className="truncate">{userDisplayName(member)}</span>
      </>
    ),
    side: 'top',
    className: 'max-h-52 w-60',
  })
  const [mention] = useState(() =>
    Mention.configure({
      suggestion: {
        items: ({ query }) => latest.current.filter(member => matchesUser(member, query)),
        ...suggestion,
      },
    }),
  )
  // Before the editor hears of a key.
  return { mention, menu, onKeyDownCapture: takeKey }
}
