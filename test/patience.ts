import { vi } from 'vitest'

/**
 * For tests that wait for other programs: a PBX, a browser. Importing this gives all
 * tests of a file time on a busy machine; nothing takes as long when all is well.
 */
vi.setConfig({ testTimeout: 180_000, hookTimeout: 180_000 })

/** For `expect.poll` and `vi.waitFor`. */
export const patient = { timeout: 60_000 }
