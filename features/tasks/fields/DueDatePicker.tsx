import { format } from 'date-fns'
import { CalendarClock, Calendar as CalendarIcon, X } from 'lucide-react'
import { cn } from '@/core/cn'
import { Button } from '@/ui/controls/Button'
import { IconButton } from '@/ui/controls/IconButton'
import { DueDatePopover } from './DueDatePopover'
import { formatDueDate, isOverdue, parseDay } from './dueDates'

interface DueDatePickerProps {
  /** A local day, as "yyyy-MM-dd". */
  value: string | null
  onChange(day: string | null): void
  disabled?: boolean
  id?: string
  /** Ghost is a word in a row of fields, outline a field of its own. */
  variant?: 'outline' | 'ghost'
  className?: string
}

export function DueDatePicker(props: DueDatePickerProps) {
  const { value, onChange, disabled, id, variant = 'outline', className } = props
  const date = parseDay(value)
  const isGhost = variant === 'ghost'
  const text = date ? (isGhost ? formatDueDate(date) : format(date, 'MMMM do, yyyy')) : 'Set due date'
  const Icon = isGhost ? CalendarClock : CalendarIcon

  return (
    <span className={cn('group/due relative inline-flex items-center', !isGhost && 'w-full', className)}>
      <DueDatePopover value={value} onPick={onChange}>
        <Button
          type="button"
          id={id}
          variant={variant}
          size="sm"
          disabled={disabled}
          className={cn(
            'font-normal',
            isGhost ? '-ml-2.5 text-ui' : 'w-full justify-start pr-9',
            !date && 'text-muted-foreground',
            date && isOverdue(date) && 'text-destructive hover:text-destructive',
          )}
        >
          <Icon className={cn(isGhost && 'size-3.5')} />
          {text}
        </Button>
      </DueDatePopover>
      {date && !disabled && (
        <IconButton
          label="Clear due date"
          onClick={event => {
            event.stopPropagation()
            onChange(null)
          }}
          className={cn(
            'size-6 [&_svg]:size-3.5',
            isGhost
              ? 'opacity-0 group-hover/field:opacity-100 focus-visible:opacity-100'
              : 'absolute right-1.5',
          )}
        >
          <X />
        </IconButton>
      )}
    </span>
  )
}
