/**
 * What comes under the pointer takes no press for a moment. A busy machine would look too late: from now on
 * it takes none until the answered operation is called.
 */
export function prolongRests(): () => void {
  const style = document.createElement('style')
  // In a layer, or it would yield to a rest that is itself important.
  style.textContent = '@layer base { [class*=unpressable] { animation-delay: 3600s !important } }'
  document.head.append(style)
  return () => style.remove()
}
