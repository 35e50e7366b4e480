import type { KeyboardEvent } from 'react'

/** For a list that is one stop of the Tab key: the arrow keys move between the rows the selector finds. */
export function moveFocus(event: KeyboardEvent<HTMLElement>, selector: string): void {
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
  const rows = [...event.currentTarget.querySelectorAll<HTMLElement>(selector)]
  const from = rows.indexOf(event.target as HTMLElement)
  if (!step || from < 0) return
  event.preventDefault()
  rows[from + step]?.focus()
}
