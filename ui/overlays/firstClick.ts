import { useLayoutEffect, useRef } from 'react'

/** In milliseconds: a hand that sees a row move cannot stop a click any sooner. */
const UNSEEN = 300

let movedAt = Number.NEGATIVE_INFINITY

/**
 * For a button that may be under the pointer unseen. The first click of two has closed a menu that lay above the row,
 * or has taken away the row that stood there: nobody meant the button of this one. Nor did they when the row itself
 * has only just come there. Enter presses whatever has the focus.
 */
export const firstClick =
  (act: () => void) =>
  ({ detail, timeStamp }: { detail: number; timeStamp: number }): void => {
    if (detail === 0 || (detail === 1 && timeStamp - movedAt > UNSEEN)) act()
  }

/** For a list in which news come in at the top, and whose rows have such buttons. */
export function useMovingRows(firstId: string | number | undefined, count: number): void {
  const shown = useRef({ firstId, count })
  useLayoutEffect(() => {
    const before = shown.current
    shown.current = { firstId, count }
    if (before.count > 0 && (before.firstId !== firstId || before.count > count)) movedAt = performance.now()
  })
}
