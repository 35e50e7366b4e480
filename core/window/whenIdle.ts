/** Runs a step when the page has nothing else to do; answers what calls it off. */
export function whenIdle(
  step: () => void,
  { timeout, delay }: { timeout: number; delay: number },
): () => void {
  if ('requestIdleCallback' in globalThis) {
    const id = requestIdleCallback(step, { timeout })
    return () => cancelIdleCallback(id)
  }
  const timer = setTimeout(step, delay)
  return () => clearTimeout(timer)
}

/** Loads one module after another in idle time; a load that fails is skipped. */
export function loadWhenIdle(
  loads: readonly (() => Promise<unknown>)[],
  wait: { timeout: number; delay: number },
): () => void {
  let cancel = () => {}
  let isStopped = false
  const next = (index: number) => {
    const load = loads[index]
    if (!load || isStopped) return
    cancel = whenIdle(() => {
      load()
        .catch(() => {})
        .finally(() => next(index + 1))
    }, wait)
  }
  next(0)
  return () => {
    isStopped = true
    cancel()
  }
}
