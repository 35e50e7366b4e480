type Change<T> = (value: T) => T

/**
 * Shows what the user changes before the service has taken it.
 *
 * While changes are under way, what the service last told is kept aside, and the value shown is
 * that with the changes laid over it. So a refused change is simply forgotten: nothing is put back,
 * and nothing is lost that arrived meanwhile.
 */
export function pendingChanges<T>(read: () => T, show: (value: T) => void) {
  let told: T
  let changes: Change<T>[] = []
  /** The last request of each lane. */
  const lanes = new Map<unknown, Promise<unknown>>()
  /** Grows at every reset: what waits or is under way belongs to the former user. */
  let session = 0

  const redraw = () => show(changes.reduce((value, change) => change(value), told))

  return {
    /** News of the service. They stay, whatever becomes of the changes under way. */
    receive(news: Change<T>): void {
      if (changes.length === 0) return show(news(read()))
      told = news(told)
      redraw()
    },

    /**
     * Shows the change at once and sends it when those before it are through. `send` can ask what the
     * service knows by then, and answer with what it made of the change. Fails when `send` does.
     * Changes that do not depend on each other take different lanes: each waits only in its own.
     */
    async change(
      change: Change<T>,
      send: (told: () => T) => Promise<Change<T> | undefined>,
      lane?: unknown,
    ): Promise<void> {
      const mine = session
      if (changes.length === 0) told = read()
      changes = [...changes, change]
      redraw()
      const before = lanes.get(lane) ?? Promise.resolve()
      const sent = before.then(() => (mine === session ? send(() => told) : undefined))
      const settled = sent.catch(() => {})
      lanes.set(lane, settled)
      try {
        const outcome = await sent
        if (mine === session) told = (outcome ?? change)(told)
      } finally {
        if (lanes.get(lane) === settled) lanes.delete(lane)
        if (mine === session) {
          changes = changes.filter(other => other !== change)
          redraw()
        }
      }
    },

    isChanging: (lane?: unknown): boolean => lanes.has(lane),

    /** Forgets every change; what still waits is never sent. The caller empties the value shown. */
    reset(): void {
      session++
      changes = []
      lanes.clear()
    },
  }
}
