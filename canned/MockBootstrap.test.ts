import { beforeAll, expect, it, vi } from 'vitest'
import { useAuthStore } from '@/core/session/session'
import { usePresenceStore } from '@/features/directory/presence'
import { usePhoneStore } from '@/features/lines/ownLinesStore'
import { useActiveCallsStore } from '@/features/softphone/activeCallsStore'
import { useLiveTranscriptStore } from '@/features/softphone/transcript/liveTranscriptStore'
import { useActiveCallsMonitorStore } from '@/features/team/activeCallsMonitorStore'

type Hook = (options?: object) => void
const hooks = () => (globalThis as unknown as { __marnuMock: Record<string, Hook> }).__marnuMock

beforeAll(async () => {
  await import('./MockBootstrap')
})

it('is signed in with the main line chosen as soon as it has loaded', () => {
  expect(useAuthStore.getState()).toMatchObject({ isLoggedIn: true, sessionReady: true, user: { id: 1 } })
  expect(usePhoneStore.getState().getSelectedPhone()?.label).toBe('Main line')
})

it('signs out, and in again with any name', async () => {
  useAuthStore.getState().logout()
  expect(useAuthStore.getState().isLoggedIn).toBe(false)
  const { loginWithCredentials } = useAuthStore.getState()
  expect(await loginWithCredentials('anybody', 'anything')).toEqual({ status: 'ok' })
  expect(useAuthStore.getState().user?.firstName).toBe('Dana')
})

it('stages calls from the console and takes them away again', async () => {
  const calls = () => useActiveCallsStore.getState().calls
  hooks().startCall!()
  hooks().startIncoming!()
  hooks().startMonitor!({ mode: 'listen', audioMuted: true })
  await vi.waitFor(() => expect(calls()).toHaveLength(3))
  expect(calls().map(call => call.state)).toEqual(['active', 'incoming', 'active'])

  hooks().seedTeam!()
  await vi.waitFor(() => expect(useActiveCallsMonitorStore.getState().calls).toHaveLength(8))
  const online = Object.values(usePresenceStore.getState().statuses).filter(one => one.status === 'online')
  expect(online).toHaveLength(4)
  // The watched leg is one of the calls on the team board.
  const monitor = calls()[2]!
  expect(monitor).toMatchObject({ monitorMode: 'listen', monitorAudioMuted: true })
  expect(useActiveCallsMonitorStore.getState().calls.map(leg => leg.uuid)).toContain(
    (monitor.monitorTarget as { uuid: string }).uuid,
  )
  hooks().seedTranscript!()
  await vi.waitFor(() => expect(useLiveTranscriptStore.getState().callId).toBe(monitor.id))

  hooks().endCall!()
  hooks().endMonitor!()
  await vi.waitFor(() => expect(calls()).toEqual([]))
})
