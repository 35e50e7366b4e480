import type { Virtualizer } from '@tanstack/react-virtual'
import { type MouseEvent, useLayoutEffect, useRef } from 'react'
import { endDoubleClick } from '../overlays/endDoubleClick'

/** In milliseconds: a hand that sees a row move cannot stop a click any sooner. */
const UNSEEN = 300

type Places = readonly { id: number; top: number; bottom: number }[]

/**
 * News come in at the top of a list, and its rows move just before one of them is clicked: another customer would be
 * opened, and get the words. The click goes to the row that was there.
 */
export function useAimedRow(list: Virtualizer<HTMLDivElement, Element>, rows: readonly { id: number }[]) {
  const shown = useRef<{ rows: typeof rows; places: Places }>(undefined)
  const moved = useRef<{ at: number; scrollTop: number; places: Places }>(undefined)
  useLayoutEffect(() => {
    const before = shown.current
    const { scrollTop = 0 } = list.scrollElement ?? {}
    const places = list
      .getVirtualItems()
      .map(({ key, start, end }) => ({ id: Number(key), top: start, bottom: end }))
    shown.current = { rows, places }
    const orderOf = (places: Places) => places.map(({ id }) => id).join()
    if (!before || before.rows === rows || orderOf(before.places) === orderOf(places)) return
    const inSight = ({ id, top, bottom }: Places[number]) => ({
      id,
      top: top - scrollTop,
      bottom: bottom - scrollTop,
    })
    moved.current = { at: performance.now(), scrollTop, places: before.places.map(inSight) }
  })

  /** The row that was there, and the one that has only just come there. */
  function missed({ target, currentTarget, clientY, timeStamp }: MouseEvent) {
    const row = target instanceof Element && target.closest('[data-index]')
    if (!row || !moved.current || timeStamp - moved.current.at > UNSEEN) return null
    // Whoever has scrolled since has seen them.
    if (moved.current.scrollTop !== list.scrollElement!.scrollTop) return null
    const y = clientY - list.scrollElement!.getBoundingClientRect().top
    const aimedAt = moved.current.places.find(({ top, bottom }) => top <= y && y < bottom)
    const index = rows.findIndex(({ id }) => id === aimedAt?.id)
    const aimed = currentTarget.querySelector(`[data-index="${index}"]`)
    return aimed && aimed !== row ? { aimed, row } : null
  }
  /** The press would open the menu of the wrong one, and its first entry calls. */
  function openNone(event: MouseEvent) {
    if (!missed(event)) return
    event.preventDefault()
    event.stopPropagation()
  }

  return {
    onPointerDownCapture(event: MouseEvent) {
      if ((event.target as Element).closest('[aria-haspopup]')) openNone(event)
    },
    onContextMenuCapture: openNone,
    onClickCapture(event: MouseEvent) {
      const { aimed, row } = (event.detail > 0 && missed(event)) || {}
      if (!aimed || !row) return
      event.stopPropagation()
      endDoubleClick()
      const button = [...row.querySelectorAll('button')].indexOf((event.target as Element).closest('button')!)
      aimed.querySelectorAll('button')[button]?.click()
    },
  }
}
