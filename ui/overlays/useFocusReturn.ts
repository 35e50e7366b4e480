import { type RefObject, useLayoutEffect, useRef, useState } from 'react'

/** Whoever opened what these parts belong to has the focus again when it closes, unless that has gone elsewhere. */
export function useFocusReturn(...parts: RefObject<HTMLElement | null>[]): void {
  const [opener] = useState(() => document.activeElement)
  const latest = useRef(parts)
  useLayoutEffect(
    () => () => {
      const hasFocus = latest.current.some(part => part.current?.contains(document.activeElement))
      if (hasFocus && opener instanceof HTMLElement) opener.focus()
    },
    [opener],
  )
}
