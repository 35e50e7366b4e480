import { vi } from 'vitest'
import { useAuthStore } from '@/core/session/session'

/**
 * For tests that fill a store which empties itself at a sign-out. Without a kept session there is one as soon
 * as that is known: on a busy machine in the middle of the first test.
 */
export const sessionRead = () => vi.waitUntil(() => useAuthStore.persist.hasHydrated(), { timeout: 60_000 })
