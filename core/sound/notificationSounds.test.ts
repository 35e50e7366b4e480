import { createStore, del } from 'idb-keyval'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import {
  CHANNEL_SOUNDS,
  keepOwnFile,
  migrateSounds,
  playNotificationSound,
  useNotificationSoundStore,
} from './notificationSounds'

const played: number[] = []

class Audible {
  currentTime = 0
  destination = {}
  close = async () => {}
}
class Oscillator {
  constructor(_context: unknown, { frequency }: { frequency: number }) {
    played.push(frequency)
  }
  connect = (next: unknown) => next
  start = () => {}
  stop = () => {}
}
class Gain {
  gain = { setValueAtTime() {}, linearRampToValueAtTime() {}, exponentialRampToValueAtTime() {} }
  connect = () => {}
}

beforeEach(() => {
  vi.useFakeTimers()
  played.length = 0
  vi.stubGlobal('AudioContext', Audible)
  vi.stubGlobal('OscillatorNode', Oscillator)
  vi.stubGlobal('GainNode', Gain)
})
afterEach(() => vi.useRealTimers())

it('fills in the channels that an older build did not know', () => {
  const { sounds } = migrateSounds({ sounds: { sms: { selectedSound: 'bubble' } }, old: 1 })
  expect(sounds.sms).toEqual({
    selectedSound: 'bubble',
    customFileName: null,
    customFileUrl: null,
    repeat: false,
  })
  expect(sounds.incomingCall).toMatchObject({ selectedSound: 'default', repeat: true })
  expect(Object.keys(sounds)).toHaveLength(5)
})

it('rings every 1.61 s until it is stopped', async () => {
  const stop = playNotificationSound('incomingCall')
  await vi.advanceTimersByTimeAsync(1609)
  expect(played).toHaveLength(8)
  await vi.advanceTimersByTimeAsync(1)
  expect(played).toHaveLength(16)
  stop()
  await vi.advanceTimersByTimeAsync(5000)
  expect(played).toHaveLength(16)
})

it('has a tone for every sound the settings offer, and none for "none"', async () => {
  for (const channel of ['sms', 'chat', 'dms', 'email'] as const) {
    for (const { id } of CHANNEL_SOUNDS[channel]) {
      played.length = 0
      useNotificationSoundStore.getState().updateSound(channel, id)
      playNotificationSound(channel)
      await vi.advanceTimersByTimeAsync(0)
      expect(played.length > 0, `${channel} ${id}`).toBe(id !== 'none')
    }
  }
})

it("plays the user's own file also after a restart, and the usual sound when the file is gone", async () => {
  vi.useRealTimers()
  vi.stubGlobal('indexedDB', {})
  const restart = async () => {
    vi.resetModules()
    const next = await import('./notificationSounds')
    return { ...next, sms: () => next.useNotificationSoundStore.getState().sounds.sms }
  }
  await keepOwnFile('sms', new File(['ring'], 'bell.mp3'))
  const { customFileUrl: firstUrl } = useNotificationSoundStore.getState().sounds.sms

  const second = await restart()
  await vi.waitFor(() => expect(second.sms().customFileUrl).not.toBe(firstUrl))
  expect(await (await fetch(second.sms().customFileUrl!)).text()).toBe('ring')

  await del('sms', createStore('marnu-sounds', 'files'))
  const third = await restart()
  await vi.waitFor(() =>
    expect(third.sms()).toMatchObject({ selectedSound: 'default', customFileName: null }),
  )
})
