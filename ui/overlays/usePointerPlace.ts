import { useState } from 'react'

export interface Point {
  x: number
  y: number
}

/** Pixels between the panel and the window's edges. */
const EDGE = 8

/**
 * Opens a menu or a popover at the pointer, or as near to it as the window has room.
 * What it gives belongs to the panel's content; the trigger or anchor stands at the point, without a size.
 */
export function usePointerPlace({ x, y }: Point) {
  const [size, setSize] = useState({ width: 0, height: 0 })
  return {
    ref(panel: HTMLElement | null) {
      if (!panel) return
      const { offsetWidth: width, offsetHeight: height } = panel
      if (width !== size.width || height !== size.height) setSize({ width, height })
    },
    align: 'start',
    avoidCollisions: false,
    alignOffset: shift(x, size.width, window.innerWidth),
    sideOffset: shift(y, size.height, window.innerHeight),
  } as const
}

/** How far from the pointer the panel has to begin to stay inside. */
function shift(pointer: number, length: number, room: number): number {
  return Math.max(EDGE, Math.min(pointer, room - EDGE - length)) - pointer
}
