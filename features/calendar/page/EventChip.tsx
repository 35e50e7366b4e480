import { type ReactNode, useContext } from 'react'
import { cn } from '@/core/cn'
import type { CalendarEvent } from '../calendarRecords'
import {
  CalendarEventActions,
  CalendarSourcesContext,
  type CardPlace,
  calendarColors,
  calendarForEvent,
  solidClass,
  tintClass,
} from './calendarContext'

interface EventChipProps {
  event: CalendarEvent
  /** Where its card opens. */
  side: NonNullable<CardPlace>['side']
  className: string
  children: ReactNode
}

/** An event in one line. */
export function EventChip({ event, side, className, children }: EventChipProps) {
  const sources = useContext(CalendarSourcesContext)
  const { openCard } = useContext(CalendarEventActions)
  return (
    <button
      type="button"
      data-event={event.id}
      aria-haspopup="dialog"
      title={event.title}
      onClick={({ currentTarget }) => openCard(event, { side, anchor: currentTarget })}
      style={calendarColors(calendarForEvent(event.calendarId, sources))}
      className={cn(
        'w-full shrink-0 rounded px-1.5 text-left outline-none focus-visible:ring-[3px] focus-visible:ring-ring/50',
        event.allDay ? solidClass : tintClass,
        event.status === 'cancelled' && 'line-through opacity-60',
        className,
      )}
    >
      {children}
    </button>
  )
}

export const AllDayEventChip = ({ event }: { event: CalendarEvent }) => (
  <EventChip event={event} side="bottom" className="h-5.5 truncate text-xs font-medium">
    {event.title}
  </EventChip>
)
