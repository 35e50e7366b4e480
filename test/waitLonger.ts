import { vi } from 'vitest'

// As long as `expect.poll` has: what takes a moment here may take seconds on a busy machine.
const { waitFor } = vi
vi.waitFor = (check, options) =>
  waitFor(check, typeof options === 'number' ? options : { timeout: 15_000, ...options })
