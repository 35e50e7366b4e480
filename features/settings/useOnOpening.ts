import { useEffect, useEffectEvent } from 'react'
import { useLocation } from 'react-router'

/** Runs each time the settings page at this address comes into view: a page once visited stays mounted. */
export function useOnOpening(path: string, open: () => void): void {
  const isInView = useLocation().pathname === path
  const run = useEffectEvent(open)
  useEffect(() => {
    if (isInView) run()
  }, [isInView])
}
