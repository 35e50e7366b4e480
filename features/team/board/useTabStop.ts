import { type FocusEvent, type KeyboardEvent, useState } from 'react'
import { moveFocus } from '@/ui/moveFocus'

/**
 * Makes a list one stop of the Tab key: the arrow keys move between the lines, which carry their
 * key in `data-line`, and Tab goes on to the buttons of the one in focus.
 */
export function useTabStop(keys: readonly string[]) {
  const [focused, setFocused] = useState<string>()
  return {
    tabStop: focused !== undefined && keys.includes(focused) ? focused : keys[0],
    listProps: {
      onKeyDown: (event: KeyboardEvent<HTMLElement>) => moveFocus(event, '[data-line]'),
      onFocus({ target }: FocusEvent<HTMLElement>) {
        const line = target.closest<HTMLElement>('[data-line]')
        if (line) setFocused(line.dataset.line)
      },
    },
  }
}

/** For the line itself. */
export const lineFocusClass =
  'outline-none focus-visible:ring-2 focus-visible:ring-ring focus-visible:ring-inset'
