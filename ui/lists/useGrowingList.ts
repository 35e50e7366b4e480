import { type UIEvent, useState } from 'react'

const STEP = 50

/** Draws a long list as far as somebody looks: more of it each time its end comes near. */
export function useGrowingList<Item>(items: readonly Item[], atLeast = 0) {
  const [count, setCount] = useState(STEP)
  const shown = items.slice(0, Math.max(count, atLeast))
  return {
    shown,
    onScroll({ currentTarget: { scrollHeight, scrollTop, clientHeight } }: UIEvent) {
      if (scrollHeight - scrollTop < 2 * clientHeight) setCount(shown.length + STEP)
    },
  }
}
