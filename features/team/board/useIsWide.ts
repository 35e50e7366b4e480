import { type RefObject, useLayoutEffect, useState } from 'react'

/** Pixels from which the lists have room for their columns. */
const WIDE_FROM = 896

export function useIsWide(element: RefObject<HTMLElement | null>): boolean {
  const [isWide, setWide] = useState(true)
  useLayoutEffect(() => {
    const shown = element.current
    if (!shown) return
    const measure = () => setWide(shown.clientWidth >= WIDE_FROM)
    measure()
    const observer = new ResizeObserver(measure)
    observer.observe(shown)
    return () => observer.disconnect()
  }, [element])
  return isWide
}
