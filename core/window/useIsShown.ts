import { useEffect, useRef } from 'react'

/** Whether the component is still on screen: a late answer must lead nobody who has left it. */
export function useIsShown() {
  const isShown = useRef(false)
  useEffect(() => {
    isShown.current = true
    return () => {
      isShown.current = false
    }
  }, [])
  return isShown
}
