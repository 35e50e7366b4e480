/**
 * Derives something costly once for each object, such as a search text for each loaded list, and
 * forgets it with the object. The source must not change afterwards: stores replace, they never edit.
 */
export function oncePer<Source extends object, Result>(derive: (source: Source) => Result) {
  const derived = new WeakMap<Source, Result>()
  return (source: Source): Result => {
    if (!derived.has(source)) derived.set(source, derive(source))
    return derived.get(source)!
  }
}
