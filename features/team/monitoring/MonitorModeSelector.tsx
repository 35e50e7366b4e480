import { Headphones, type LucideIcon, Megaphone, Mic, Phone } from 'lucide-react'
import { RadioGroup } from 'radix-ui'
import { cn } from '@/core/cn'
import { isTalkMode, MONITOR_MODES, type MonitorMode } from '@/features/softphone/monitorModes'

export const MONITOR_MODE_ICONS: Record<MonitorMode, LucideIcon> = {
  listen: Headphones,
  operator: Mic,
  caller: Phone,
  both: Megaphone,
}

interface MonitorModeSelectorProps {
  value: MonitorMode
  onChange(mode: MonitorMode): void
  disabled?: boolean
  /** Short labels, for narrow places. */
  compact?: boolean
  className?: string
}

/** Whom a supervisor talks to in a call that is listened to. */
export function MonitorModeSelector({
  value,
  onChange,
  disabled,
  compact = false,
  className,
}: MonitorModeSelectorProps) {
  return (
    <RadioGroup.Root
      aria-label="Monitor mode"
      value={value}
      disabled={disabled}
      className={cn('grid grid-cols-4 gap-0.5 rounded-lg bg-muted p-0.5', className)}
    >
      {MONITOR_MODES.map(({ mode, label, shortLabel, description }) => {
        const Icon = MONITOR_MODE_ICONS[mode]
        return (
          <RadioGroup.Item
            key={mode}
            value={mode}
            title={description}
            // Also on the mode in force, so that a choice the PBX has missed can be made again.
            onClick={() => onChange(mode)}
            className={cn(
              'flex min-w-0 items-center justify-center gap-1.5 rounded-md px-1 text-xs font-medium text-muted-foreground outline-none transition-colors',
              'hover:text-foreground focus-visible:ring-[3px] focus-visible:ring-ring/50 disabled:opacity-50',
              compact ? 'h-10 flex-col gap-0.5 text-2xs' : 'h-8',
              isTalkMode(mode)
                ? 'data-[state=checked]:bg-primary data-[state=checked]:text-primary-foreground'
                : 'data-[state=checked]:bg-background data-[state=checked]:text-foreground data-[state=checked]:shadow-card',
            )}
          >
            <Icon className="size-3.5 shrink-0" />
            <span className="max-w-full truncate">{compact ? shortLabel : label}</span>
          </RadioGroup.Item>
        )
      })}
    </RadioGroup.Root>
  )
}
