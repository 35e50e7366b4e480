import { type CSSProperties, createContext } from 'react'
import {
  type CalendarEvent,
  type CalendarEventPatch,
  type CalendarSource,
  calendarDtoToSource,
} from '../calendarRecords'

export const CalendarSourcesContext = createContext<readonly CalendarSource[]>([])

/** Where the card of an event opens: beside a block, below a chip, or in a dialog of its own. */
export type CardPlace = { side: 'right' | 'bottom'; anchor: HTMLElement } | null

interface EventActions {
  onDelete(calendarId: string, eventId: string): Promise<void>
  onEdit(calendarId: string, eventId: string, changes: CalendarEventPatch): Promise<void>
  openCard(event: CalendarEvent, place: CardPlace): void
}

const nothing = async () => {}

/** Stays the same object, so that no block is drawn again for its sake. */
export const CalendarEventActions = createContext<EventActions>({
  onDelete: nothing,
  onEdit: nothing,
  openCard: nothing,
})

/** An event may be found before the calendars are known. */
const unknownCalendar = calendarDtoToSource({ id: '', name: 'Calendar', timeZone: 'UTC', primary: false })

export function calendarForEvent(calendarId: string, sources: readonly CalendarSource[]): CalendarSource {
  return sources.find(({ id }) => id === calendarId) ?? sources[0] ?? unknownCalendar
}

// A calendar brings its colour along. It fills and lines directly; text and icons take `inkClass`, and
// white text stands on `solidClass`: both can be read with any colour, light yellow too.
export const tintClass =
  'border-(--line) bg-(--tint) dark:border-[color-mix(in_oklab,var(--calendar)_38%,var(--color-background))] dark:bg-[color-mix(in_oklab,var(--calendar)_20%,var(--color-background))]'
export const inkClass =
  'text-[oklch(from_var(--calendar)_min(l,0.53)_c_h)] dark:text-[oklch(from_var(--calendar)_max(l,0.75)_c_h)]'
export const solidClass =
  'bg-[oklch(from_var(--calendar)_min(l,0.53)_min(c,0.14)_h)] text-white dark:bg-[oklch(from_var(--calendar)_min(l,0.48)_min(c,0.12)_h)]'

export const calendarColors = ({ color, tint, border }: CalendarSource): CSSProperties =>
  ({ '--calendar': color, '--tint': tint, '--line': border }) as CSSProperties
