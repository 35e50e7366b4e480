/**
 * For a button that shows only under the pointer. The first click of two may have closed a menu that lay above it:
 * nobody saw the button, and nobody meant it.
 */
export const firstClick =
  (act: () => void) =>
  ({ detail }: { detail: number }): void => {
    if (detail < 2) act()
  }
