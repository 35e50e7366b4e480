import { useEffect, useState } from 'react'

/** Longer than a hand takes from its last move to the click. */
const REST = 2000

/** Whether what moves the page can do so now: nobody is on the way to click something that would be gone. */
export function usePointerRests(): boolean {
  const [rests, setRests] = useState(true)
  useEffect(() => {
    const listening = new AbortController()
    let timer: ReturnType<typeof setTimeout> | undefined
    function wait({ buttons }: MouseEvent) {
      clearTimeout(timer)
      setRests(false)
      // Something may be held, and dropped yet.
      if (buttons === 0) timer = setTimeout(() => setRests(true), REST)
    }
    for (const type of ['pointermove', 'pointerdown', 'pointerup', 'pointercancel', 'wheel'] as const) {
      window.addEventListener(type, wait, { capture: true, passive: true, signal: listening.signal })
    }
    return () => {
      listening.abort()
      clearTimeout(timer)
    }
  }, [])
  return rests
}
