import { useState } from 'react'
import type { CalendarSource } from '../calendarRecords'

/** Which calendars are shown. One that the user hid stays hidden when the list is loaded anew. */
export function useVisibleCalendars(sources: readonly CalendarSource[]) {
  const [listed, setListed] = useState<readonly CalendarSource[]>([])
  const [visibleIds, setVisibleIds] = useState<ReadonlySet<string>>(new Set())
  if (listed !== sources) {
    setListed(sources)
    setVisibleIds(visibleAmong(sources, listed, visibleIds))
  }

  function toggle(id: string) {
    const next = new Set(visibleIds)
    if (!next.delete(id)) next.add(id)
    setVisibleIds(next)
  }
  return { visibleIds, toggle }
}

/** With nothing shown at all, the calendars start afresh. */
function visibleAmong(
  sources: readonly CalendarSource[],
  before: readonly CalendarSource[],
  visible: ReadonlySet<string>,
): ReadonlySet<string> {
  const isNew = (id: string) => visible.size === 0 || !before.some(source => source.id === id)
  const shown = sources.filter(({ id, defaultVisible }) => visible.has(id) || (defaultVisible && isNew(id)))
  return new Set(shown.map(({ id }) => id))
}
