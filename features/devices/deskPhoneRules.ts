const accounts = {
  T41S: 6,
  T42S: 12,
  T46S: 16,
  T48S: 16,
  T53W: 12,
  T54W: 16,
  T57W: 16,
  T58W: 16,
} as const

export const DEVICE_MODELS = Object.keys(accounts) as readonly (keyof typeof accounts)[]
/** Also of a phone whose model is not known yet, or not known here. */
const MOST_ACCOUNTS = 16

/** How many lines a model holds. */
export function maxAccountsFor(model: string | null | undefined): number {
  return (accounts as Partial<Record<string, number>>)[model ?? ''] ?? MOST_ACCOUNTS
}

export const LINE_KEYS_PER_LINE_MIN = 1
export const LINE_KEYS_PER_LINE_MAX = 999
/** An hour to a week. */
export const RESYNC_MINUTES_MIN = 60
export const RESYNC_MINUTES_MAX = 10080

// Printable ASCII without the blank.
export const PHONE_WEB_PASSWORD_PATTERN = /^[!-~]{8,64}$/
export const PROVISIONING_PASSWORD_PATTERN = /^[!-~]{12,64}$/
export const PROVISIONING_USERNAME_PATTERN = /^[A-Za-z0-9._-]{4,32}$/

export const PHONE_LANGUAGES = [
  { value: 'en', label: 'English' },
  { value: 'de', label: 'German' },
  { value: 'es', label: 'Spanish' },
  { value: 'fr', label: 'French' },
  { value: 'it', label: 'Italian' },
  { value: 'pl', label: 'Polish' },
  { value: 'pt', label: 'Portuguese' },
  { value: 'ru', label: 'Russian' },
  { value: 'tr', label: 'Turkish' },
] as const

/** As the service keeps it: twelve digits without separators. */
export const normalizeMac = (text: string) => text.toLowerCase().replace(/[\s:.-]/g, '')
export const isValidMac = (text: string) => /^[0-9a-f]{12}$/.test(normalizeMac(text))
/** As it is printed under the phone. */
export const formatMac = (text: string) =>
  isValidMac(text) ? normalizeMac(text).match(/../g)!.join(':').toUpperCase() : text

export const isValidLineKeysPerLine = (count: number) =>
  Number.isInteger(count) && count >= LINE_KEYS_PER_LINE_MIN && count <= LINE_KEYS_PER_LINE_MAX
export const isValidResync = (minutes: number) =>
  Number.isInteger(minutes) && minutes >= RESYNC_MINUTES_MIN && minutes <= RESYNC_MINUTES_MAX

/** The keys of each line, by its number. Laid out automatically, they follow the order of the lines alone. */
export function planLineKeys(positions: readonly number[], auto: boolean, perLine: number) {
  const sorted = positions.toSorted((a, b) => a - b)
  const keysAt = (index: number) => {
    const first = index * perLine + 1
    return perLine === 1 ? `key ${first}` : `keys ${first}–${first + perLine - 1}`
  }
  return {
    keys: new Map(sorted.map((position, index) => [position, auto ? keysAt(index) : `key ${position}`])),
    total: auto ? sorted.length * perLine : (sorted.at(-1) ?? 0),
  }
}
