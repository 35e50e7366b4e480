import { useCallback, useEffect, useRef, useState } from 'react'

const copyPlainly = (text: string) =>
  navigator.clipboard.writeText(text).then(
    () => true,
    () => false,
  )

/** Copies a text and says "copied" for a moment. `copy` tells whether the clipboard took it. */
export function useCopied({ shownFor = 1500, write = copyPlainly } = {}) {
  const [copied, setCopied] = useState(false)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(timer.current), [])

  const copy = useCallback(
    async (text: string) => {
      const isCopied = await write(text)
      if (isCopied) {
        setCopied(true)
        clearTimeout(timer.current)
        timer.current = setTimeout(() => setCopied(false), shownFor)
      }
      return isCopied
    },
    [shownFor, write],
  )
  return { copied, copy }
}
