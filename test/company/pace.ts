/** After so many seconds, give or take a third. */
export function later(seconds: number, work: () => void): void {
  setTimeout(work, seconds * (700 + 600 * Math.random())).unref()
}

/** Again and again, through all of the list before anything comes twice. */
export function everyNow<T>(seconds: number, list: readonly T[], work: (entry: T) => void): void {
  let round = 0
  const next = () => {
    work(list[round++ % list.length]!)
    later(seconds, next)
  }
  // Whoever has just started the program waits less long.
  later(seconds / 4, next)
}
