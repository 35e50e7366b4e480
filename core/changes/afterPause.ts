/**
 * Runs a search once the user pauses. Answers its end, for the effect that began it: what the search
 * brings after that is dropped.
 */
export function afterPause(search: (cancel: AbortSignal) => Promise<void>, pause = 300): () => void {
  const ended = new AbortController()
  const timer = setTimeout(() => void search(ended.signal), pause)
  return () => {
    clearTimeout(timer)
    ended.abort()
  }
}
