import { afterEach, expect, it, vi } from 'vitest'
import { fakeWire } from '@/test/wire'

const dana = { id: 1, uuid: 'dana', email: 'dana@example.com' }

/** Opens the program's page, as built by this `npm start`. */
async function openPage(start: string) {
  vi.resetModules()
  vi.stubEnv('MARNU_SIGN_IN', `${start} dana@example.com secret`)
  const { replaceTransport } = await import('@/core/services/serviceClients')
  const { useAuthStore } = await import('@/core/session/session')
  const { credentials } = await import('@/core/session/credentials')
  const wire = fakeWire({ 'POST /api/login': { token: 'access' }, 'GET /api/users/profile': dana })
  replaceTransport(wire.adapter)
  await (await import('./signIn')).signIn()
  await vi.waitFor(() => expect(useAuthStore.persist.hasHydrated()).toBe(true))
  return {
    isLoggedIn: () => useAuthStore.getState().isLoggedIn,
    logOut: () => useAuthStore.getState().logout(),
    logIns: () => wire.lines().filter(line => line === 'POST /api/login').length,
    /** What the page keeps is written. */
    leave: () => credentials.read('marnu-auth'),
  }
}

afterEach(() => vi.unstubAllEnvs())

it('signs in once for each start, and never again after a sign-out', async () => {
  const first = await openPage('1')
  expect([first.isLoggedIn(), first.logIns()]).toEqual([true, 1])
  await first.leave()

  const reloaded = await openPage('1')
  expect([reloaded.isLoggedIn(), reloaded.logIns()]).toEqual([true, 0])
  reloaded.logOut()
  await reloaded.leave()
  expect((await openPage('1')).isLoggedIn()).toBe(false)

  expect((await openPage('2')).isLoggedIn()).toBe(true)
})
