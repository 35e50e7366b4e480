import type { Virtualizer } from '@tanstack/react-virtual'
import { useLayoutEffect, useRef } from 'react'

/** Keeps the rows that are being read where they are when others come in above them. */
export function useSteadyScroll(list: Virtualizer<HTMLDivElement, Element>, rows: readonly { id: number }[]) {
  const shown = useRef<{ rows: readonly { id: number }[]; starts: Map<number, number> }>(undefined)
  useLayoutEffect(() => {
    const before = shown.current
    const { scrollElement, scrollOffset, measurementsCache } = list
    const top = scrollOffset ?? 0
    if (before && before.rows !== rows && scrollElement && top > list.options.scrollMargin) {
      const moves = [...before.starts].flatMap(([id, start]) => {
        const place = measurementsCache[rows.findIndex(row => row.id === id)]
        return place ? [place.start - start] : []
      })
      // The row that the news are about has gone to the top; the others tell how much came in.
      const move = Math.max(...moves)
      if (Number.isFinite(move) && move !== 0) scrollElement.scrollTop += move
    }
    const visible = list.getVirtualItems().filter(item => item.end > top)
    shown.current = { rows, starts: new Map(visible.slice(0, 3).map(item => [Number(item.key), item.start])) }
  })
}
