import { useCallback, useLayoutEffect, useRef, useState } from 'react'
import { countFitting } from './toolbarItems'

/**
 * How many of the chips have room. Those without stay drawn, unseen and out of the flow, so that
 * their width is known.
 */
export function useFitting(keys: readonly string[]) {
  const toolbar = useRef<HTMLDivElement>(null)
  const [count, setCount] = useState(keys.length)

  const measure = useCallback(() => {
    const element = toolbar.current
    if (!element) return
    const widthOf = (part: Element) => part.getBoundingClientRect().width
    const widths = [...element.querySelectorAll('[data-chip]')].map(widthOf)
    const editor = element.querySelector('[data-new-folder]')
    setCount(countFitting(widths, widthOf(element), editor ? widthOf(editor) : 0))
  }, [])

  const observer = useRef<ResizeObserver>(null)
  const all = keys.join()
  // biome-ignore lint/correctness/useExhaustiveDependencies: other chips have other widths
  useLayoutEffect(() => {
    observer.current = new ResizeObserver(measure)
    observer.current.observe(toolbar.current!)
    for (const chip of toolbar.current!.querySelectorAll('[data-chip], [data-new-folder]'))
      observer.current.observe(chip)
    measure()
    return () => observer.current?.disconnect()
  }, [all, measure])

  return { toolbar, count }
}
