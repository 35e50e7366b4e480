import '@/app/pages/theme.css'
import { addDays } from 'date-fns'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { bench } from '@/test/bench'
import type { CalendarEvent } from '../calendarRecords'
import { CalendarTimeGrid } from './CalendarTimeGrid'
import { weekStartOf } from './weeks'

const today = new Date()
const weekStart = weekStartOf(today)

/** Only the blocks ask for the contact. */
function countedEvents(count: number) {
  const drawn: string[] = []
  const events = Array.from({ length: count }, (_, index) => {
    const day = addDays(weekStart, index % 7)
    const minute = (index * 17) % (22 * 60)
    const id = `Event ${index}`
    return {
      ...{
        id,
        title: id,
        calendarId: 'work',
        kind: 'event',
        status: 'scheduled',
        allDay: false,
        attendees: [],
      },
      start: new Date(day.setHours(0, minute)),
      end: new Date(day.setHours(0, minute + 60)),
      get contact() {
        drawn.push(id)
        return undefined
      },
    } as unknown as CalendarEvent
  })
  return { events, drawn }
}

bench('blocks drawn anew while one of 2,000 events is dragged, besides its own', 0, async () => {
  const { events, drawn } = countedEvents(2000)
  await render(
    <div className="h-200 w-300">
      <CalendarTimeGrid
        weekStart={weekStart}
        daysCount={7}
        events={events}
        today={today}
        onCreateAt={() => {}}
      />
    </div>,
  )
  const block = page.getByRole('button', { name: /^Event 0 / }).element()
  const { left, top } = block.getBoundingClientRect()
  const point = (type: string, y: number) =>
    block.dispatchEvent(
      new PointerEvent(type, { clientX: left + 2, clientY: y, bubbles: true, pointerType: 'mouse' }),
    )
  drawn.length = 0
  point('pointerdown', top + 10)
  for (let step = 1; step <= 20; step++) {
    point('pointermove', top + 10 + step * 20)
    await new Promise(requestAnimationFrame)
  }
  if (!document.querySelector('[data-preview]')) throw new Error('Nothing was dragged')
  point('pointerup', top + 410)
  return drawn.filter(id => id !== 'Event 0').length
})
