import { lazy, Suspense, useState } from 'react'
import { useNewEventStore } from './newEventStore'

const NewEventHost = lazy(() => import('./NewEventHost'))

/** The new event that any screen can ask for; loaded when that first happens, and kept from then on. */
export function GlobalNewEventDialog() {
  const isOpen = useNewEventStore(s => s.isOpen)
  const [isLoaded, setLoaded] = useState(false)
  if (isOpen && !isLoaded) setLoaded(true)
  return (
    isLoaded && (
      <Suspense>
        <NewEventHost />
      </Suspense>
    )
  )
}
