import { useEffect, useState } from 'react'
import { useLocation } from 'react-router'

/** A page that has not arrived by then is not coming. */
const PATIENCE = 8000

/**
 * The destination last clicked, until its page is there: it is drawn as the
 * current one at once, however long its code takes to load.
 */
export function usePendingPath() {
  const { pathname } = useLocation()
  const [pending, setPending] = useState<{ from: string; to: string }>()
  // Once the page is there, a way back to this one must not wait for the other again.
  if (pending && pending.from !== pathname) setPending(undefined)
  const isWaiting = pending?.from === pathname && pending.to !== pathname

  useEffect(() => {
    if (!isWaiting) return
    const timer = setTimeout(() => setPending(undefined), PATIENCE)
    return () => clearTimeout(timer)
  }, [isWaiting])

  return {
    /** Where the user is, or is about to be. */
    shownPath: isWaiting ? pending.to : pathname,
    setPendingPath: (to: string) => setPending({ from: pathname, to }),
  }
}
