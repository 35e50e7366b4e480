import { bridge } from '@/core/desktop/bridge'
import { WindowButtons } from './WindowButtons'

/** Moves and closes the window on pages that have no header. */
export function WindowBar() {
  if (!bridge) return null
  return (
    <div className="window-drag fixed inset-x-0 top-0 flex h-10 items-center justify-end pr-2">
      <WindowButtons />
    </div>
  )
}
