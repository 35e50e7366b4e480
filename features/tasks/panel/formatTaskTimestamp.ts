const timestamp = new Intl.DateTimeFormat('en-US', { dateStyle: 'medium', timeStyle: 'short' })

/** "Jan 5, 2026, 3:04 PM" */
export const formatTaskTimestamp = (time: string): string => timestamp.format(new Date(time))
