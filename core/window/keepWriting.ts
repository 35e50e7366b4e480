import type { MouseEvent } from 'react'
import { isTyping } from './isTyping'

/**
 * On what has a menu at the pointer: whoever opens it while writing writes on. Left on a row, the next space would
 * open that one, and the rest of the words would go there.
 */
export function keepWriting(event: MouseEvent): void {
  // What is selected gives way as always: the menu may copy it.
  if (event.button === 2 && isTyping() && getSelection()?.isCollapsed) event.preventDefault()
}
