type Change<T> = (value: T) => T

interface Question<T> {
  answer(news: Change<T>): void
  /** For one that failed. */
  drop(): void
}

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
  /** The news that came since each question was asked. */
  const questions = new Set<Change<T>[]>()

  const redraw = () => show(changes.reduce((value, change) => change(value), told))
  const note = (news: Change<T>) => {
    for (const since of questions) since.push(news)
  }

  /** News of the service. They stay, whatever becomes of the changes under way. */
  function receive(news: Change<T>): void {
    note(news)
    if (changes.length === 0) return show(news(read()))
    told = news(told)
    redraw()
  }

  return {
    receive(news: Change<T>): void {
      receive(news)
    },

    /**
     * Begins a question to the service. It may have made up its answer before the news that come
     * meanwhile: they are told once more on top of it.
     */
    ask(): Question<T> {
      const since: Change<T>[] = []
      questions.add(since)
      return {
        answer(news) {
          if (questions.delete(since))
            receive(value => since.reduce((known, later) => later(known), news(value)))
        },
        drop: () => void questions.delete(since),
      }
    },

    /**
     * Shows the change at once and sends it when those before it are through. `send` can ask what the
     * service knows by then, and answer with what it made of the change. Fails when `send` does.
     * Changes that do not depend on each other take different lanes: each waits only in its own ones.
     */
    async change(
      change: Change<T>,
      send: (told: () => T) => Promise<Change<T> | undefined>,
      lane?: unknown,
      ...otherLanes: readonly unknown[]
    ): Promise<void> {
      const mine = session
      const own = [lane, ...otherLanes]
      if (changes.length === 0) told = read()
      changes = [...changes, change]
      redraw()
      const before = Promise.all(own.flatMap(lane => lanes.get(lane) ?? []))
      const sent = before.then(() => (mine === session ? send(() => told) : undefined))
      const settled = sent.catch(() => {})
      for (const lane of own) lanes.set(lane, settled)
      try {
        const outcome = await sent
        if (mine === session) {
          note(outcome ?? change)
          told = (outcome ?? change)(told)
        }
      } finally {
        for (const lane of own) if (lanes.get(lane) === settled) lanes.delete(lane)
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
      questions.clear()
    },
  }
}
