import type { KeyboardEvent } from 'react'

/**
 * Whether the key is Enter, which is then used up: the button that gets the focus next would take it
 * for a click. Enter also ends the composition of a Japanese or Chinese word: that is not meant for us.
 */
export function takeEnter(event: KeyboardEvent): boolean {
  const isMeant = event.key === 'Enter' && !event.nativeEvent.isComposing
  if (isMeant) event.preventDefault()
  return isMeant
}
