import { afterEach, expect, it, vi } from 'vitest'
import { appBus } from '@/core/appBus'
import { replaceTransport } from '@/core/services/serviceClients'
import { fakeWire, lostConnection, refuse } from '@/test/wire'
import { useTaskBadgeStore } from './taskBadgeStore'

afterEach(() => vi.useRealTimers())

it.each([
  ['again until the service is up', [lostConnection, refuse(503), { count: 3 }], 3, 3],
  ['once where the user may not know', [refuse(403)], 0, 1],
])('asks for the number of tasks %s', async (_, answers, count, times) => {
  vi.useFakeTimers()
  appBus.emit('auth:logout')
  const coming = [...answers]
  const wire = fakeWire({ 'GET /api/tasks/assigned-count': () => coming.shift() })
  replaceTransport(wire.adapter)
  void useTaskBadgeStore.getState().fetchCount()
  await vi.advanceTimersByTimeAsync(120_000)
  expect([useTaskBadgeStore.getState().count, wire.lines().length]).toEqual([count, times])
})
