import { type RefObject, useEffect, useState } from 'react'

/** Whether an element has come close to what is seen of its list. Once it has, it stays so. */
export function useNearView(element: RefObject<Element | null>, marginPx = 400): boolean {
  const [isNear, setNear] = useState(false)
  useEffect(() => {
    if (isNear || !element.current) return
    const observer = new IntersectionObserver(
      entries => {
        if (entries.some(entry => entry.isIntersecting)) setNear(true)
      },
      // The margin of the window alone would not reach into a list that scrolls.
      { scrollMargin: `${marginPx}px`, rootMargin: `${marginPx}px` },
    )
    observer.observe(element.current)
    return () => observer.disconnect()
  }, [element, isNear, marginPx])
  return isNear
}
