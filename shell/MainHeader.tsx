import { Minus, Square, SquarePen, X } from 'lucide-react'
import { bridge } from '@/core/bridge'
import { openNewConversation } from '@/features/sms/newConversation'
import { usePhoneStore } from '@/features/sms/phoneStore'
import { IconButton } from '@/ui/IconButton'
import { Tooltip, TooltipContent, TooltipTrigger } from '@/ui/Tooltip'

const isWindows = bridge?.platform === 'win32'

/** The top bar: what is not a control of its own moves the window. */
export function MainHeader() {
  return (
    <header className="window-drag flex h-11 shrink-0 items-center gap-2 bg-sidebar pr-2 pl-3">
      <NewActionButton />
      <span className="flex-1" />
      {isWindows && <WindowButtons />}
    </header>
  )
}

function NewActionButton() {
  const hasLine = usePhoneStore(s => s.selectedPhoneId !== null)
  const hint = hasLine ? 'New action' : 'Select a phone number first'
  return (
    <Tooltip>
      {/* A disabled button takes no pointer, so what surrounds it carries the hint. */}
      <TooltipTrigger asChild>
        <span className="no-drag inline-flex">
          <IconButton
            label="New action"
            title={undefined}
            disabled={!hasLine}
            onClick={() => openNewConversation()}
          >
            <SquarePen />
          </IconButton>
        </span>
      </TooltipTrigger>
      <TooltipContent side="bottom">{hint}</TooltipContent>
    </Tooltip>
  )
}

const windowButton =
  'inline-flex size-8 items-center justify-center text-foreground/80 outline-none hover:bg-foreground/8 focus-visible:ring-2 focus-visible:ring-ring focus-visible:ring-inset [&_svg]:size-3.5'

function WindowButtons() {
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
