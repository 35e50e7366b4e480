import { afterEach, describe, expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { cameraName, useMediaDevicesStore } from '@/features/softphone/mediaDevicesStore'
import MediaSettingsPage from './MediaSettingsPage'
import { levelOf } from './microphoneLevel'
import { listsOf } from './useDevices'

const save = page.getByRole('button', { name: 'Save changes' })

/** Answers every request for a device with a silent stream, or with a refusal. */
function devices({ isRefused = false } = {}) {
  const streams: MediaStream[] = []
  const asked = vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(async () => {
    if (isRefused) throw new DOMException('', 'NotAllowedError')
    const { stream } = new AudioContext().createMediaStreamDestination()
    streams.push(stream)
    return stream
  })
  return { asked, areOff: () => streams.every(stream => !stream.active) }
}

afterEach(() => {
  vi.restoreAllMocks()
  useMediaDevicesStore.setState(useMediaDevicesStore.getInitialState())
})

it.each([
  [0, 0],
  [4, 4],
  [5, 5],
  [-32, 35],
  [91, 100],
  [127, 100],
])('a peak %i steps from silence is level %i', (steps, level) => {
  expect(levelOf(Uint8Array.of(128, 128 + steps, 128))).toBe(level)
})

it('lists devices under their names, numbers those without one and leaves out those without an id', () => {
  const device = (deviceId: string, label = '') => ({ kind: 'audioinput' as const, deviceId, label })
  const { audioinput } = listsOf([
    device(''),
    device('default', 'Default'),
    device('a', 'Headset'),
    device('b'),
  ])
  expect(audioinput.map(({ label }) => label)).toEqual(['Headset', 'Microphone 2'])
})

it('tells meetings the camera by its name, as long as it is there', async () => {
  const camera = { kind: 'videoinput', deviceId: 'c', label: 'Desk camera' } as MediaDeviceInfo
  vi.spyOn(navigator.mediaDevices, 'enumerateDevices').mockResolvedValue([camera])
  expect(await cameraName()).toBeUndefined()
  useMediaDevicesStore.setState({ videoInputId: 'c' })
  expect(await cameraName()).toBe('Desk camera')
  useMediaDevicesStore.setState({ videoInputId: 'unplugged' })
  expect(await cameraName()).toBeUndefined()
})

describe('the page', () => {
  it('tries the microphone as chosen, saves only when asked to, and turns everything off when left', async () => {
    const { asked, areOff } = devices()
    const { unmount } = await render(<MediaSettingsPage />)
    await expect.element(page.getByText('Speak to test')).toBeVisible()
    const noise = page.getByRole('switch', { name: 'Toggle noise suppression' })
    await noise.click()
    expect(asked).toHaveBeenLastCalledWith({ audio: expect.objectContaining({ noiseSuppression: false }) })
    await noise.click()
    await expect.element(save).toBeDisabled()
    await noise.click()
    expect(useMediaDevicesStore.getState().noiseSuppression).toBe(true)
    await save.click()
    expect(useMediaDevicesStore.getState().noiseSuppression).toBe(false)
    await expect.element(save).toBeDisabled()

    await page.getByRole('button', { name: 'Preview camera' }).click()
    expect(areOff()).toBe(false)
    // Asked for, and not yet there when the user leaves.
    await noise.click()
    await unmount()
    await expect.poll(areOff).toBe(true)
  })

  it('says that the microphone is blocked, and keeps a device that is gone', async () => {
    devices({ isRefused: true })
    useMediaDevicesStore.setState({ audioInputId: 'unplugged' })
    await render(<MediaSettingsPage />)
    await expect.element(page.getByText(/^Microphone access is blocked/)).toBeVisible()
    await expect.element(page.getByText('No mic access')).toBeVisible()
    await expect
      .element(page.getByRole('combobox', { name: 'Microphone' }))
      .toHaveTextContent('Unavailable device')
  })
})
