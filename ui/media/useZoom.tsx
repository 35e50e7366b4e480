import { ZoomIn, ZoomOut } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { ViewerButton } from './ViewerFrame'

const LEAST = 0.25
const MOST = 5
const STEP = 0.25
const WHEEL_STEP = 0.15

/** Enlarges a picture with buttons, keys and the wheel. Another picture starts at its own size. */
export function useZoom(shown: unknown) {
  const [zoom, setZoom] = useState({ factor: 1, shown })
  const factor = zoom.shown === shown ? zoom.factor : 1
  const set = (next: number) => setZoom({ factor: Math.min(MOST, Math.max(LEAST, next)), shown })
  const keys: Record<string, () => void> = {
    '+': () => set(factor + STEP),
    '=': () => set(factor + STEP),
    '-': () => set(factor - STEP),
    '0': () => set(1),
  }
  const buttons: ReactNode = (
    <div className="flex items-center">
      <ViewerButton label="Zoom out" disabled={factor <= LEAST} onClick={() => set(factor - STEP)}>
        <ZoomOut />
      </ViewerButton>
      <button
        type="button"
        aria-label="Reset zoom"
        title="Reset zoom"
        onClick={() => set(1)}
        className="h-8 w-14 rounded-md text-xs tabular-nums outline-none hover:bg-foreground/12 focus-visible:ring-[3px] focus-visible:ring-ring/50"
      >
        {Math.round(factor * 100)}%
      </button>
      <ViewerButton label="Zoom in" disabled={factor >= MOST} onClick={() => set(factor + STEP)}>
        <ZoomIn />
      </ViewerButton>
    </div>
  )
  return {
    factor,
    buttons,
    onKey: (key: string) => keys[key]?.(),
    onWheel: (deltaY: number) => {
      if (deltaY) set(factor + (deltaY > 0 ? -WHEEL_STEP : WHEEL_STEP))
    },
  }
}
