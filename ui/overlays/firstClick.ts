/**
 * For a button that may be under the pointer unseen. The first click of two has closed a menu that lay above the row,
 * or has taken away the row that stood there: nobody meant the button of this one.
 */
export const firstClick =
  (act: () => void) =>
  ({ detail }: { detail: number }): void => {
    if (detail < 2) act()
  }
