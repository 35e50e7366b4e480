import { format, isValid } from 'date-fns'
import { useEffect, useRef, useState } from 'react'
import { cn } from '@/core/cn'
import { Button } from '@/ui/controls/Button'
import { Calendar } from '@/ui/controls/Calendar'
import { moveFocus } from '@/ui/lists/moveFocus'
import { Popover, PopoverContent, PopoverTrigger } from '@/ui/overlays/Popover'
import {
  formatTimeOption,
  parseDateLocal,
  QUARTER_HOUR_TIMES,
  toDatetimeLocal,
  WEEK_STARTS_ON,
} from './eventTimes'

interface EventDateTimeFieldProps {
  /** "2026-05-15T09:30", or the date alone. */
  value: string
  onChange(value: string): void
  allDay: boolean
  ariaLabel: string
}

const dayOf = (date: Date) => toDatetimeLocal(date).slice(0, 10)

/** A day and, unless it is about whole days, a time. */
export function EventDateTimeField({ value, onChange, allDay, ariaLabel }: EventDateTimeFieldProps) {
  const [day = '', clock = ''] = value.split('T')
  const time = clock.slice(0, 5)
  const parsed = parseDateLocal(day)
  const date = isValid(parsed) ? parsed : undefined
  const [open, setOpen] = useState<'day' | 'time' | null>(null)
  const opens = (which: 'day' | 'time') => ({
    open: open === which,
    onOpenChange: (isOpen: boolean) => setOpen(isOpen ? which : null),
  })

  function choose(text: string) {
    onChange(text)
    setOpen(null)
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would be laid out in its own way
    <div role="group" aria-label={ariaLabel} className="flex items-center gap-1">
      <Popover {...opens('day')}>
        <PopoverTrigger asChild>
          <Button type="button" variant="outline" size="sm" className="text-ui font-normal tabular-nums">
            {date ? format(date, 'EEE, MMM d') : 'Pick a day'}
          </Button>
        </PopoverTrigger>
        <PopoverContent
          align="start"
          className="w-auto overflow-hidden p-0"
          onOpenAutoFocus={event => {
            event.preventDefault()
            const month = event.currentTarget as HTMLElement
            month.querySelector<HTMLElement>('[role=grid] [tabindex="0"]')?.focus()
          }}
        >
          <Calendar
            mode="single"
            weekStartsOn={WEEK_STARTS_ON}
            defaultMonth={date}
            selected={date}
            // A press on the chosen day would clear it.
            onSelect={picked =>
              picked && choose(allDay ? dayOf(picked) : `${dayOf(picked)}T${time || '09:00'}`)
            }
          />
        </PopoverContent>
      </Popover>
      {!allDay && (
        <Popover {...opens('time')}>
          <PopoverTrigger asChild>
            <Button type="button" variant="outline" size="sm" className="text-ui font-normal tabular-nums">
              {time ? formatTimeOption(time) : 'Time'}
            </Button>
          </PopoverTrigger>
          <PopoverContent
            align="start"
            className="w-32 p-0"
            onOpenAutoFocus={event => event.preventDefault()}
          >
            <TimeList time={time} onPick={picked => choose(`${date ? day : dayOf(new Date())}T${picked}`)} />
          </PopoverContent>
        </Popover>
      )}
    </div>
  )
}

function TimeList({ time, onPick }: { time: string; onPick(time: string): void }) {
  const list = useRef<HTMLDivElement>(null)
  const isOwn = time !== '' && !QUARTER_HOUR_TIMES.includes(time)
  const times = isOwn ? [...QUARTER_HOUR_TIMES, time].sort() : QUARTER_HOUR_TIMES

  useEffect(() => {
    // The popover has its place and its height only then.
    const frame = requestAnimationFrame(() => {
      const current = list.current?.querySelector<HTMLElement>('[tabindex="0"]')
      current?.focus({ preventScroll: true })
      current?.scrollIntoView({ block: 'center' })
    })
    return () => cancelAnimationFrame(frame)
  }, [])

  return (
    <div
      ref={list}
      role="listbox"
      aria-label="Time"
      tabIndex={-1}
      onKeyDown={event => moveFocus(event, '[role=option]')}
      className="max-h-60 overflow-y-auto p-1"
    >
      {times.map(option => (
        <button
          key={option}
          type="button"
          role="option"
          aria-selected={option === time}
          tabIndex={option === (time || '09:00') ? 0 : -1}
          onClick={() => onPick(option)}
          className={cn(
            'flex h-7 w-full items-center rounded px-2 tabular-nums outline-none hover:bg-accent focus-visible:ring-2 focus-visible:ring-ring focus-visible:ring-inset',
            option === time && 'bg-accent font-medium text-link',
          )}
        >
          {formatTimeOption(option)}
        </button>
      ))}
    </div>
  )
}
