import { useState } from 'react'
import { useGrowingList } from '@/ui/lists/useGrowingList'
import type { ChatCategory } from '../chatCategory'
import type { SidebarRooms } from './sidebarRooms'

/** Rows of a section at first, and those that each "Load more" adds. */
const STEP = 5

export type ShownSection = ReturnType<typeof useShownRows>['shown'][number]

/** As much of each section as the user asked for. The route of one kind shows all, as far as somebody looks. */
export function useShownRows(sections: SidebarRooms['sections'], category?: ChatCategory) {
  const [folded, setFolded] = useState<readonly ChatCategory[]>([])
  const [limits, setLimits] = useState<Partial<Record<ChatCategory, number>>>({})
  const only = category ? sections[0] : undefined
  const growing = useGrowingList(only ? [...only.rooms, ...only.colleagues] : [])

  const shown = sections.map(({ kind, rooms, colleagues }) => {
    const count = rooms.length + colleagues.length
    const limit = only ? growing.shown.length : (limits[kind] ?? STEP)
    const isFolded = !only && folded.includes(kind)
    const unfold = () => setFolded(folded.filter(other => other !== kind))
    return {
      kind,
      rooms: isFolded ? [] : rooms.slice(0, limit),
      colleagues: isFolded ? [] : colleagues.slice(0, Math.max(0, limit - rooms.length)),
      isFolded,
      /** Rows that "Load more" would still bring. */
      hiddenCount: only || isFolded ? 0 : Math.max(0, count - limit),
      /** Whether the last room that is loaded can be seen. */
      isWhole: limit >= rooms.length,
      canShrink: !only && !isFolded && limit > STEP && count > STEP,
      toggleFold: isFolded ? unfold : () => setFolded([...folded, kind]),
      unfold,
      showMore: () => setLimits({ ...limits, [kind]: limit + STEP }),
      showLess: () => setLimits({ ...limits, [kind]: STEP }),
    }
  })
  return { shown, onScroll: growing.onScroll }
}
