import { type RefObject, useLayoutEffect, useState } from 'react'

/** Whether an element has room for `pixels` side by side, however wide the window is. */
export function useIsWide(element: RefObject<HTMLElement | null>, pixels: number): boolean {
  const [isWide, setWide] = useState(true)
  useLayoutEffect(() => {
    const measure = () => setWide(element.current!.offsetWidth >= pixels)
    measure()
    const observer = new ResizeObserver(measure)
    observer.observe(element.current!)
    return () => observer.disconnect()
  }, [element, pixels])
  return isWide
}
