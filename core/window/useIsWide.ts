import { type RefObject, useLayoutEffect, useState } from 'react'

/** Whether an element has room for `pixels` side by side, however wide the window is. Hidden, it keeps its answer. */
export function useIsWide(element: RefObject<HTMLElement | null>, pixels: number): boolean {
  const [isWide, setWide] = useState(true)
  useLayoutEffect(() => {
    const measure = () => {
      const width = element.current!.offsetWidth
      if (width > 0) setWide(width >= pixels)
    }
    measure()
    const observer = new ResizeObserver(measure)
    observer.observe(element.current!)
    return () => observer.disconnect()
  }, [element, pixels])
  return isWide
}
