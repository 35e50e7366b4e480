import { type PointerEvent, useState } from 'react'

interface Point {
  x: number
  y: number
}

const middle = { x: 0, y: 0 }

/** Moves an enlarged picture with the pointer. At its own size it stands in the middle. */
export function usePan(factor: number) {
  const [offset, setOffset] = useState(middle)
  /** Where the pointer was at an offset of zero. */
  const [grip, setGrip] = useState<Point | null>(null)
  const canPan = factor > 1
  if (!canPan && offset !== middle) setOffset(middle)
  const release = () => setGrip(null)
  return {
    offset,
    canPan,
    isPanning: grip !== null,
    handlers: {
      onPointerDown({ currentTarget, pointerId, clientX, clientY }: PointerEvent) {
        if (!canPan) return
        currentTarget.setPointerCapture(pointerId)
        setGrip({ x: clientX - offset.x, y: clientY - offset.y })
      },
      onPointerMove({ clientX, clientY }: PointerEvent) {
        if (grip) setOffset({ x: clientX - grip.x, y: clientY - grip.y })
      },
      onPointerUp: release,
      onPointerCancel: release,
    },
  }
}
