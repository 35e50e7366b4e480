/**
 * Messages between host and pages travel as text, while Electron clones them
 * whole. So dates and `undefined` are marked on the way, and what cannot be
 * cloned is refused here as well.
 */
const mark = '\u0001'

export function pack(value: unknown): string {
  return JSON.stringify(value, function (this: Record<string, unknown>, key, json) {
    const original = this[key]
    if (original instanceof Date) return { [mark]: original.getTime() }
    if (original === undefined) return Array.isArray(this) ? { [mark]: null } : undefined
    if (typeof original === 'function' || typeof original === 'symbol') {
      throw new TypeError('An object could not be cloned.')
    }
    return json
  })
}

export function unpack(text: string): unknown {
  if (!text.includes('\\u0001')) return JSON.parse(text)
  return JSON.parse(text, (_key, value) => {
    if (!value || typeof value !== 'object' || !(mark in value)) return value
    return value[mark] === null ? undefined : new Date(value[mark])
  })
}
