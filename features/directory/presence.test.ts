import { beforeEach, expect, it, vi } from 'vitest'
import { appBus } from '@/core/appBus'
import { notifierSocket } from '@/core/services/sockets'
import { usePresenceStore } from './presence'

const { setSnapshot, setMyStatus } = usePresenceStore.getState()
const statuses = () => usePresenceStore.getState().statuses

beforeEach(() => {
  setSnapshot([{ userUuid: 'ann', status: 'online', lastSeen: '2026-01-01T00:00:00Z' }])
})

it('shows the own choice at once and tells the service', () => {
  const emit = vi.spyOn(notifierSocket, 'emit')
  setMyStatus('ann', 'dnd')
  setMyStatus('bo')
  setMyStatus(undefined, 'busy')
  expect(statuses()).toEqual({
    ann: { userUuid: 'ann', status: 'dnd', lastSeen: '2026-01-01T00:00:00Z' },
    bo: { userUuid: 'bo', status: 'online', lastSeen: null },
  })
  expect(emit.mock.calls).toEqual([
    ['presence:set-status', 'dnd'],
    ['presence:set-status', 'online'],
  ])
})

it('forgets everybody who is missing from a snapshot, and all at sign-out', () => {
  setSnapshot([{ userUuid: 'bo', status: 'away', lastSeen: null }])
  expect(Object.keys(statuses())).toEqual(['bo'])
  appBus.emit('auth:logout')
  expect(statuses()).toEqual({})
})
