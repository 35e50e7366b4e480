import { beforeEach, expect, it, vi } from 'vitest'

const app = vi.hoisted(() => ({ isPackaged: false }))
vi.mock('electron', () => ({ app }))

beforeEach(() => {
  vi.resetModules()
  vi.stubEnv('MARNU_DEV', '1')
})

it.each([
  ['packaged', 'http://127.0.0.1:48925/inbox', false],
  ['packaged', 'app://local/inbox', true],
  ['packaged', 'app://stranger/inbox', false],
  ['under development', 'http://127.0.0.1:48925/inbox', true],
  ['under development', 'http://127.0.0.1:4892/inbox', false],
])('a program that is %s takes %s for its own page: %s', async (state, address, isOwn) => {
  app.isPackaged = state === 'packaged'
  const { isAppAddress } = await import('./pageAddress')
  expect(isAppAddress(address)).toBe(isOwn)
})
