/** The kind of rooms that a route shows; without one it shows all. */
export type ChatCategory = 'direct' | 'channels' | 'departments'
