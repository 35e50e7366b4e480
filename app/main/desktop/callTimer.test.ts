import { afterEach, expect, it, vi } from 'vitest'
import { startTrayTimer, stopTrayTimer } from './callTimer'
import { setTrayTitle } from './tray'

vi.mock('electron', () => ({ powerSaveBlocker: { start: () => 1, stop() {} } }))
vi.mock('./tray', () => ({ setTrayTitle: vi.fn() }))

afterEach(() => {
  stopTrayTimer()
  vi.useRealTimers()
})

it('counts on from the first call, also when the clock is set back', () => {
  vi.useFakeTimers()
  startTrayTimer()
  expect(setTrayTitle).toHaveBeenLastCalledWith(' 00:00')
  vi.advanceTimersByTime(65_000)
  startTrayTimer()
  vi.setSystemTime(Date.now() - 3_600_000)
  vi.advanceTimersByTime(1000)
  expect(setTrayTitle).toHaveBeenLastCalledWith(' 01:06')
})
