import { cn } from '@/core/cn'
import { type CalendarSource, calendarOriginLabel } from '../calendarRecords'

/** A calendar and where it comes from; pale while it is hidden. */
export function CalendarName({ calendar, isShown }: { calendar: CalendarSource; isShown: boolean }) {
  return (
    <span className="min-w-0">
      <span className={cn('block truncate', !isShown && 'text-muted-foreground')}>{calendar.name}</span>
      <span className="block truncate text-2xs text-muted-foreground">
        {calendarOriginLabel(calendar.source, calendar.accountEmail)}
      </span>
    </span>
  )
}
