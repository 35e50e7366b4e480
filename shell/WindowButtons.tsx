import { Minus, Square, X } from 'lucide-react'
import { cn } from '@/core/cn'
import { bridge } from '@/core/desktop/bridge'

const buttons = [
  { action: 'minimize', label: 'Minimize', Icon: Minus, look: '[&_svg]:size-3.5' },
  { action: 'maximize', label: 'Maximize', Icon: Square, look: '[&_svg]:size-3' },
  { action: 'close', label: 'Close', Icon: X, look: 'hover:bg-badge hover:text-white [&_svg]:size-3.5' },
] as const

/** Windows draws none for a window without a frame. */
export function WindowButtons() {
  if (bridge?.platform !== 'win32') return null
  return (
    <div className="no-drag flex">
      {buttons.map(({ action, label, Icon, look }) => (
        <button
          key={action}
          type="button"
          aria-label={label}
          className={cn(
            'inline-flex size-8 items-center justify-center text-foreground/80 outline-none hover:bg-foreground/8 focus-visible:ring-2 focus-visible:ring-ring focus-visible:ring-inset',
            look,
          )}
          onClick={() => bridge?.windowControl(action)}
        >
          <Icon />
        </button>
      ))}
    </div>
  )
}
