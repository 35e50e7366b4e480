let quitting = false

/** While this is false, closing the main window only hides it. */
export const isQuitting = () => quitting

export function markQuitting(): void {
  quitting = true
}
