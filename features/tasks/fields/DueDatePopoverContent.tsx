import { Button } from '@/ui/controls/Button'
import { Calendar } from '@/ui/controls/Calendar'
import { Separator } from '@/ui/Separator'
import { dayFromToday, dayOf, parseDay } from './dueDates'

interface DueDatePopoverContentProps {
  /** A local day, as "yyyy-MM-dd". */
  value: string | null
  onPick(day: string | null): void
}

/** The usual days as words, and a month for all others. Loaded when a picker first opens. */
export default function DueDatePopoverContent({ value, onPick }: DueDatePopoverContentProps) {
  const date = parseDay(value)
  const shortcuts = [
    ['Today', () => dayFromToday(0)],
    ['Tomorrow', () => dayFromToday(1)],
    ['Next week', () => dayFromToday(7)],
    ['No due date', () => null],
  ] as const
  return (
    <>
      <div className="flex flex-col p-1">
        {shortcuts.map(([label, dayOfIt]) => (
          <Button
            key={label}
            type="button"
            variant="ghost"
            size="sm"
            onClick={() => onPick(dayOfIt())}
            className="h-7 justify-start px-2 text-ui font-normal last:text-muted-foreground"
          >
            {label}
          </Button>
        ))}
      </div>
      <Separator />
      <Calendar
        mode="single"
        className="bg-transparent"
        selected={date}
        defaultMonth={date}
        onSelect={day => onPick(day ? dayOf(day) : null)}
      />
    </>
  )
}
