import { createContext, useContext, useEffect, useEffectEvent } from 'react'

/**
 * Whether the page around is in view. Some stay mounted and hidden, with what was typed in them:
 * their dialogs close for that time, and come back with the page. What is typed in such a dialog
 * survives when its state lies outside of `DialogContent`.
 */
export const PageShown = createContext(true)

/** Runs each time the page around comes into view: to read again what may have changed meanwhile. */
export function useWhenPageShows(run: () => void): void {
  const isShown = useContext(PageShown)
  const show = useEffectEvent(run)
  useEffect(() => {
    if (isShown) show()
  }, [isShown])
}
