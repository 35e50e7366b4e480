export interface Size {
  width: number
  height: number
}

export interface Rect {
  x: number
  y: number
  w: number
  h: number
}

/** "move", or the edges that the pointer pulls. */
export type DragMode = 'move' | 'n' | 's' | 'e' | 'w' | 'nw' | 'se' | 'ne' | 'sw'

/** What stays free between a panel and the edge of the window. */
const MARGIN = 8

export function windowSize(): Size {
  return { width: window.innerWidth, height: window.innerHeight }
}

export function centredRect(size: Size, space: Size): Rect {
  const w = Math.min(size.width, space.width - 48)
  const h = Math.min(size.height, space.height - 64)
  return { x: Math.round((space.width - w) / 2), y: Math.round((space.height - h) / 2), w, h }
}

/** Where a panel lies once the pointer has travelled `dx`, `dy` from where it began. */
export function draggedRect(
  start: Rect,
  mode: DragMode,
  [dx, dy]: readonly [number, number],
  minSize: Size,
  space: Size,
): Rect {
  const right = space.width - MARGIN
  const bottom = space.height - MARGIN
  if (mode === 'move') {
    const x = clamp(start.x + dx, MARGIN, right - start.w)
    const y = clamp(start.y + dy, MARGIN, bottom - start.h)
    return { ...start, x, y }
  }
  const rect = { ...start }
  if (mode.includes('e')) rect.w = clamp(start.w + dx, minSize.width, right - start.x)
  if (mode.includes('s')) rect.h = clamp(start.h + dy, minSize.height, bottom - start.y)
  if (mode.includes('w')) {
    rect.x = clamp(start.x + dx, MARGIN, start.x + start.w - minSize.width)
    rect.w = start.x + start.w - rect.x
  }
  if (mode.includes('n')) {
    rect.y = clamp(start.y + dy, MARGIN, start.y + start.h - minSize.height)
    rect.h = start.y + start.h - rect.y
  }
  return rect
}

/** Where a chip lies once it was moved, wholly inside the window. */
export function draggedChip(start: DOMRect, [dx, dy]: readonly [number, number], space: Size) {
  return {
    x: Math.min(Math.max(start.left + dx, MARGIN), space.width - start.width - MARGIN),
    y: Math.min(Math.max(start.top + dy, MARGIN), space.height - start.height - MARGIN),
  }
}

// What is larger than its room keeps to the low end.
function clamp(value: number, low: number, high: number): number {
  return Math.min(Math.max(value, low), Math.max(low, high))
}
