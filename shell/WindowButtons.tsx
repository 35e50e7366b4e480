import { Minus, Square, X } from 'lucide-react'
import { bridge } from '@/core/desktop/bridge'

const windowButton =
  'inline-flex size-8 items-center justify-center text-foreground/80 outline-none hover:bg-foreground/8 focus-visible:ring-2 focus-visible:ring-ring focus-visible:ring-inset [&_svg]:size-3.5'

/** Windows draws none for a window without a frame. */
export function WindowButtons() {
  if (bridge?.platform !== 'win32') return null
  return (
    <div className="no-drag flex">
      <button
        type="button"
        aria-label="Minimize"
        className={windowButton}
        onClick={() => bridge?.windowControl('minimize')}
      >
        <Minus />
      </button>
      <button
        type="button"
        aria-label="Maximize"
        className={windowButton}
        onClick={() => bridge?.windowControl('maximize')}
      >
        <Square className="!size-3" />
      </button>
      <button
        type="button"
        aria-label="Close"
        className={`${windowButton} hover:bg-badge hover:text-white`}
        onClick={() => bridge?.windowControl('close')}
      >
        <X />
      </button>
    </div>
  )
}
