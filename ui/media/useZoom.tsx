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
  const factorIn = (state: typeof zoom) => (state.shown === shown ? state.factor : 1)
  const factor = factorIn(zoom)
  const reset = () => setZoom({ factor: 1, shown })
  // The wheel turns several times before the picture is drawn anew.
  const add = (step: number) =>
    setZoom(before => ({ factor: Math.min(MOST, Math.max(LEAST, factorIn(before) + step)), shown }))
  const keys: Record<string, () => void> = {
    '+': () => add(STEP),
    '=': () => add(STEP),
    '-': () => add(-STEP),
    '0': reset,
  }
  const buttons: ReactNode = (
    <div className="flex items-center">
      <ViewerButton label="Zoom out" disabled={factor <= LEAST} onClick={() => add(-STEP)}>
        <ZoomOut />
      </ViewerButton>
      <button
        type="button"
        aria-label="Reset zoom"
        title="Reset zoom"
        onClick={reset}
        className="h-8 w-14 rounded-md text-xs tabular-nums outline-none hover:bg-foreground/12 focus-visible:ring-[3px] focus-visible:ring-ring/50"
      >
        {Math.round(factor * 100)}%
      </button>
      <ViewerButton label="Zoom in" disabled={factor >= MOST} onClick={() => add(STEP)}>
        <ZoomIn />
      </ViewerButton>
    </div>
  )
  return {
    factor,
    buttons,
    /** For a double click. */
    toggle: () => setZoom({ factor: factor === 1 ? 2 : 1, shown }),
    onKey: (key: string) => keys[key]?.(),
    onWheel: (deltaY: number) => {
      if (deltaY) add(deltaY > 0 ? -WHEEL_STEP : WHEEL_STEP)
    },
  }
}
