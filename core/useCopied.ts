import { useCallback, useEffect, useRef, useState } from 'react'

const SHOWN = 1500

/** Copies a text and says "copied" for a moment. */
export function useCopied() {
  const [copied, setCopied] = useState(false)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(timer.current), [])

  const copy = useCallback(async (text: string) => {
    await navigator.clipboard.writeText(text)
    setCopied(true)
    clearTimeout(timer.current)
    timer.current = setTimeout(() => setCopied(false), SHOWN)
  }, [])
  return { copied, copy }
}
