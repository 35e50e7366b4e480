import { afterEach, expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { useTimeText } from './useTimeText'

afterEach(() => vi.useRealTimers())

const Day = () => <p>{useTimeText(() => new Date().toDateString())}</p>

it('names the day anew after midnight, though nothing else has changed', async () => {
  vi.useFakeTimers({
    now: new Date(2026, 2, 10, 23, 59, 30),
    toFake: ['Date', 'setInterval', 'clearInterval'],
  })
  await render(<Day />)
  expect(page.getByText('Tue Mar 10 2026').elements()).toHaveLength(1)
  vi.advanceTimersByTime(60_000)
  await expect.element(page.getByText('Wed Mar 11 2026')).toBeVisible()
})
