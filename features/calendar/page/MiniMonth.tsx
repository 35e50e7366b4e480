import { addMonths, format, isSameDay, isSameMonth, startOfMonth } from 'date-fns'
import { ChevronLeft, ChevronRight } from 'lucide-react'
import { useMemo, useState } from 'react'
import { cn } from '@/core/cn'
import { IconButton } from '@/ui/controls/IconButton'
import type { CalendarEvent } from '../calendarRecords'
import { eventsByDay, monthDays, weekDays } from './weeks'

interface MiniMonthProps {
  cursor: Date
  today: Date
  events: readonly CalendarEvent[]
  onSelect(day: Date): void
}

/** A month to leaf through without leaving the shown days. */
export function MiniMonth({ cursor, today, events, onSelect }: MiniMonthProps) {
  const [followed, setFollowed] = useState(cursor)
  const [month, setMonth] = useState(() => startOfMonth(cursor))
  if (followed !== cursor) {
    setFollowed(cursor)
    setMonth(startOfMonth(cursor))
  }
  const days = useMemo(() => monthDays(month), [month])
  const byDay = useMemo(() => eventsByDay(events, days), [events, days])
  return (
    <div className="mt-1">
      <div className="flex items-center pb-1">
        <span className="flex-1 pl-1.5 font-semibold">{format(month, 'MMMM yyyy')}</span>
        <IconButton label="Previous month" className="size-6" onClick={() => setMonth(addMonths(month, -1))}>
          <ChevronLeft />
        </IconButton>
        <IconButton label="Next month" className="size-6" onClick={() => setMonth(addMonths(month, 1))}>
          <ChevronRight />
        </IconButton>
      </div>
      <div className="grid grid-cols-7 justify-items-center text-xs tabular-nums">
        {weekDays.map(day => (
          <span key={+day} className="pb-1 text-2xs text-muted-foreground">
            {format(day, 'EEEEE')}
          </span>
        ))}
        {days.map((day, index) => {
          const isToday = isSameDay(day, today)
          const isInMonth = isSameMonth(day, month)
          return (
            <button
              key={+day}
              type="button"
              aria-label={format(day, 'MMMM d')}
              aria-current={isToday ? 'date' : undefined}
              onClick={() => onSelect(day)}
              className={cn(
                'relative inline-flex size-7.5 items-center justify-center rounded-full outline-none hover:bg-foreground/4 focus-visible:ring-[3px] focus-visible:ring-ring/50',
                !isInMonth && 'text-muted-foreground',
                isSameDay(day, cursor) && 'bg-accent',
                isToday && 'bg-primary font-semibold text-primary-foreground hover:bg-primary',
              )}
            >
              {day.getDate()}
              {byDay[index]!.length > 0 && (
                <i
                  className={cn(
                    'absolute bottom-0.75 size-1 rounded-full',
                    isToday ? 'bg-primary-foreground' : 'bg-link',
                    !isInMonth && !isToday && 'opacity-50',
                  )}
                />
              )}
            </button>
          )
        })}
      </div>
    </div>
  )
}
