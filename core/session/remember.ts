import { appBus } from '@/core/appBus'

/** Grows at every sign-out. */
let session = 0
appBus.on('auth:logout', () => session++)

/**
 * Called before a request: the answer tells, whenever asked, whether that user is still signed in.
 * What arrives after a sign-out belongs to nobody, and must not reach the next user's screen.
 *
 *     const isCurrent = remember()
 *     const notes = await notesClient.list()
 *     if (isCurrent()) set({ notes })
 */
export function remember(): () => boolean {
  const mine = session
  return () => mine === session
}
