const QUIET = 400

/**
 * Notices when the order on screen may not be the service's. A place is told as a number that is true for
 * the moment of its move; but own moves, those of colleagues and lists that are being read arrive in any
 * order. Once all is quiet the lists are read again, unless each event was the echo of an own move.
 */
export function crossedMoves(readAgain: (parentId: string | null) => void) {
  /** The ends of the moves and loads under way. */
  const underWay = new Set<() => void>()
  let timer: ReturnType<typeof setTimeout> | undefined
  let events = 0
  let ownMoves = 0
  /** Of the tasks that were moved; null stands for the board's own list. */
  const parents = new Set<string | null>()

  function forget() {
    clearTimeout(timer)
    timer = undefined
    events = 0
    ownMoves = 0
    parents.clear()
  }
  function rest() {
    clearTimeout(timer)
    timer = setTimeout(() => {
      // Its end begins the pause anew.
      if (underWay.size > 0) return
      const crossed = events === ownMoves ? [] : [...parents]
      forget()
      crossed.forEach(readAgain)
    }, QUIET)
  }

  return {
    /** A move or a load begins; call the answer when it has ended. */
    begin(): () => void {
      const end = () => {
        if (underWay.delete(end)) rest()
      }
      underWay.add(end)
      return end
    },
    /** The service has taken an own move. */
    noteOwn(parentId: string | null): void {
      ownMoves++
      parents.add(parentId)
    },
    /** An event tells of a move, with a place that is not true for what is shown, or may not be. */
    noteEvent(parentId: string | null, isPlaceTold: boolean): void {
      if (isPlaceTold && underWay.size === 0 && timer === undefined) return
      events++
      parents.add(parentId)
      rest()
    },
    reset(): void {
      underWay.clear()
      forget()
    },
  }
}
