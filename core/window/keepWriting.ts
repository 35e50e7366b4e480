import type { MouseEvent } from 'react'
import { isTyping } from './isTyping'

/**
 * On what has a menu at the pointer: whoever opens it while writing writes on. Left on a row, the next space would
 * open that one, and the rest of the words would go there.
 */
export function keepWriting(event: MouseEvent): void {
  // A field takes the focus as always: "Paste" in its menu would fill the other one.
  if (event.button === 2 && isTyping() && !isTyping(event.target)) event.preventDefault()
}
