import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { ActiveCall } from '../activeCall'
import { CallMonitors } from './callMonitors'

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

/** A monitor call as the phone has it, with what the PBX and the speaker get. */
function monitorCall() {
  const digits: string[] = []
  const muted: boolean[] = []
  let call = { id: 'one', state: 'ringing', isOnHold: false } as ActiveCall
  const publish = (changes: Partial<ActiveCall> = {}) => {
    call = monitors.decorate({ ...call, ...changes })
    monitors.applyWaiting(call)
  }
  const monitors = new CallMonitors({
    getCall: () => call,
    republish: () => publish(),
    sendDTMF: async (_, digit) => digits.push(digit) > 0,
    setPlaybackMuted: (_, value) => void muted.push(value),
  })
  return { monitors, publish, digits, muted, shown: () => call.monitorMode }
}

it.each([
  ['agent', 'operator', '2'],
  ['agent', 'caller', '1'],
  ['agent', 'both', '3'],
  ['peer', 'operator', '1'],
  ['peer', 'caller', '2'],
] as const)(
  'on the leg of the %s the mode "%s" is the digit %s, sent once the call takes it',
  async (side, mode, digit) => {
    const { monitors, publish, digits, shown } = monitorCall()
    monitors.start('one', { side, mode })
    publish()
    expect(shown()).toBe(mode)
    publish({ state: 'active' })
    await vi.advanceTimersByTimeAsync(749)
    expect(digits).toEqual([])
    await vi.advanceTimersByTimeAsync(1)
    expect(digits).toEqual([digit])
    await monitors.setMode('one', 'listen')
    expect(digits).toEqual([digit, '0'])
  },
)

it('drops the mode that waits when another is chosen, and keeps one chosen on hold for later', async () => {
  const { monitors, publish, digits, shown } = monitorCall()
  monitors.start('one', { mode: 'both' })
  publish({ state: 'active' })
  await monitors.setMode('one', 'operator')
  await vi.advanceTimersByTimeAsync(2000)
  expect(digits).toEqual(['2'])

  publish({ state: 'on-hold', isOnHold: true })
  expect(await monitors.setMode('one', 'caller')).toBe(true)
  expect(shown()).toBe('caller')
  await vi.advanceTimersByTimeAsync(2000)
  expect(digits).toEqual(['2'])
  publish({ state: 'active', isOnHold: false })
  await vi.advanceTimersByTimeAsync(2000)
  expect(digits).toEqual(['2', '1'])
})

it('lets a talk mode bring silenced sound back, and "listen" leave it', async () => {
  const { monitors, publish, muted } = monitorCall()
  monitors.start('one', { audioMuted: true })
  publish({ state: 'active' })
  await monitors.setMode('one', 'listen')
  expect(muted.at(-1)).toBe(true)
  await monitors.setMode('one', 'operator')
  expect(muted.at(-1)).toBe(false)
})
