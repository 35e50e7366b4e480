import { Captions, ChevronDown, Headphones, type LucideIcon } from 'lucide-react'
import { MONITOR_MODES, type MonitorMode } from '@/features/softphone/monitorModes'
import type { ButtonProps } from '@/ui/controls/Button'
import { HintButton } from '@/ui/controls/HintButton'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@/ui/overlays/DropdownMenu'
import { MONITOR_MODE_ICONS } from './MonitorModeSelector'

export interface JoinOptions {
  /** Without sound, with the words under the call. */
  transcriptOnly?: boolean
}

interface JoinCallMenuProps {
  onJoin(mode: MonitorMode, options?: JoinOptions): void
  disabled?: boolean
  /** Hover text while disabled. */
  disabledReason?: string | null
  variant?: ButtonProps['variant']
  iconOnly?: boolean
  tabIndex?: number
  className?: string
}

/** The ways to join a live call. */
export function JoinCallMenu({
  onJoin,
  disabled,
  disabledReason,
  variant = 'default',
  iconOnly = false,
  tabIndex,
  className,
}: JoinCallMenuProps) {
  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild disabled={disabled}>
        <HintButton
          variant={variant}
          iconOnly={iconOnly}
          tabIndex={tabIndex}
          aria-label={iconOnly ? 'Join this call' : undefined}
          title={(disabled && disabledReason) || 'Join this call'}
          className={className}
        >
          <Headphones />
          {!iconOnly && (
            <>
              Join
              <ChevronDown className="size-3" />
            </>
          )}
        </HintButton>
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" className="w-76">
        {MONITOR_MODES.map(({ mode, label, description }) => (
          <Choice
            key={mode}
            icon={MONITOR_MODE_ICONS[mode]}
            label={label}
            description={description}
            onSelect={() => onJoin(mode)}
          />
        ))}
        <DropdownMenuSeparator />
        <Choice
          icon={Captions}
          label="Transcript only"
          description="Read the conversation live, with no sound. Nobody hears you either."
          onSelect={() => onJoin('listen', { transcriptOnly: true })}
        />
      </DropdownMenuContent>
    </DropdownMenu>
  )
}

interface ChoiceProps {
  icon: LucideIcon
  label: string
  description: string
  onSelect(): void
}

function Choice({ icon: Icon, label, description, onSelect }: ChoiceProps) {
  return (
    <DropdownMenuItem onSelect={onSelect} className="items-start py-1.5">
      <Icon className="mt-px" />
      <span>
        <span className="block font-medium">{label}</span>
        <span className="block text-2xs text-muted-foreground">{description}</span>
      </span>
    </DropdownMenuItem>
  )
}
