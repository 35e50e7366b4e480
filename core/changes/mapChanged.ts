/** `map` that gives the same list when no entry changed, so that nothing is drawn again. */
export function mapChanged<T>(list: T[], change: (entry: T) => T): T[] {
  const changed = list.map(change)
  return changed.some((entry, index) => entry !== list[index]) ? changed : list
}
