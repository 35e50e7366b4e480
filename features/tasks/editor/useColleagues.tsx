import { mergeAttributes } from '@tiptap/core'
import { Mention } from '@tiptap/extension-mention'
import { useState } from 'react'
import { userDisplayName } from '@/core/text/text'
import { CompanyUserAvatar } from '@/features/directory/UserAvatar'
import { isSystemUserId, useUsersStore } from '@/features/directory/usersStore'
import { useCaretList } from '@/ui/editor/useCaretList'

const MAX_OFFERED = 8

interface Colleague {
  /** Uuid. */
  id: string
  label: string
}

function findColleagues(query: string): Colleague[] {
  const words = query.trim().toLowerCase()
  return useUsersStore
    .getState()
    .allUsers.filter(({ uuid }) => uuid && !isSystemUserId(uuid))
    .map(user => ({ id: user.uuid, label: userDisplayName(user) || user.uuid }))
    .filter(({ label }) => label.toLowerCase().includes(words))
    .sort((a, b) => a.label.localeCompare(b.label))
    .slice(0, MAX_OFFERED)
}

/** Offers colleagues after an "@". Stored texts know them by their uuid. */
export function useColleagues() {
  const { suggestion, menu, takeKey } = useCaretList<Colleague>({
    label: 'Mention a colleague',
    keyOf: ({ id }) => id,
    toChosen: colleague => colleague,
    draw: ({ id, label }) => (
      <>
        <CompanyUserAvatar uuid={id} size="xs" />
        <span className="truncate">{label}</span>
      </>
    ),
    emptyText: 'No matching people',
  })
  const [extension] = useState(() =>
    Mention.configure({
      renderText: ({ node }) => `@${node.attrs.label ?? node.attrs.id}`,
      renderHTML: ({ options, node }) => [
        'span',
        mergeAttributes(options.HTMLAttributes, { 'data-uuid': node.attrs.id }),
        `@${node.attrs.label ?? node.attrs.id}`,
      ],
      suggestion: { items: ({ query }) => findColleagues(query), ...suggestion },
    }),
  )
  return { extension, menu, takeKey }
}
