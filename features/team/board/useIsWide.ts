import { useLayoutEffect, useState } from 'react'

/** Pixels from which the lists have room for their columns. */
const WIDE_FROM = 896

export function useIsWide(element: Element): boolean {
  const [isWide, setWide] = useState(() => element.clientWidth >= WIDE_FROM)
  useLayoutEffect(() => {
    const observer = new ResizeObserver(() => setWide(element.clientWidth >= WIDE_FROM))
    observer.observe(element)
    return () => observer.disconnect()
  }, [element])
  return isWide
}
