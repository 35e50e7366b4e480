import { useEffect, useEffectEvent } from 'react'

/** Hears an event of the window for as long as the component is there; with `capture` before everybody else. */
export function useWindowEvent<Name extends keyof WindowEventMap>(
  name: Name,
  take: (event: WindowEventMap[Name]) => void,
  capture = false,
): void {
  const takeNow = useEffectEvent(take)
  useEffect(() => {
    const listen = (event: WindowEventMap[Name]) => takeNow(event)
    window.addEventListener(name, listen, capture)
    return () => window.removeEventListener(name, listen, capture)
  }, [name, capture])
}
