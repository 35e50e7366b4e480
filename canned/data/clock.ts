/** Canned times count back from the moment the data was loaded, so the company always looks alive. */
const loadedAt = Date.now()

export const minutesAgo = (minutes: number) => new Date(loadedAt - minutes * 60_000).toISOString()
export const daysAgo = (days: number) => minutesAgo(days * 24 * 60)
