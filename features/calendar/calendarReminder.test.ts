import { beforeEach, expect, it, vi } from 'vitest'
import { notifyCalendarReminder } from './calendarReminder'

const { send, toast } = vi.hoisted(() => ({ send: vi.fn(), toast: vi.fn() }))
vi.mock('@/core/desktop/bridge', () => ({ bridge: { send } }))
vi.mock('sonner', () => ({ toast }))
vi.mock('@/core/sound/notificationSounds', () => ({ playNotificationSound() {} }))

beforeEach(() => {
  vi.clearAllMocks()
  vi.stubGlobal('document', { hasFocus: () => true })
})

it('announces each start of an event once', () => {
  const start = new Date(Date.now() + 10 * 60_000)
  const event = { id: 'e1', title: 'Yearly service', start }
  expect(notifyCalendarReminder(event)).toBe(true)
  expect(notifyCalendarReminder(event)).toBe(false)
  expect(notifyCalendarReminder({ ...event, start: new Date(Date.now() + 20_000) })).toBe(true)

  expect(send).toHaveBeenCalledTimes(2)
  expect(send.mock.calls[0]).toEqual([
    'incoming-calendar',
    expect.objectContaining({ id: `e1:${start.getTime()}`, eventId: 'e1', startsAt: start.toISOString() }),
  ])
  const texts = toast.mock.calls.map(([, { description }]) => description)
  expect(texts).toEqual([
    expect.stringMatching(/^Starts in 10 min · /),
    expect.stringMatching(/^Starting now · /),
  ])
})

it('names the last day of an event that takes several', () => {
  const start = new Date(2026, 11, 29, 10)
  notifyCalendarReminder({ id: 'fair', title: 'Fair', start, end: new Date(2027, 0, 1, 16) })
  expect(toast.mock.calls[0]![1].description).toMatch(/ · 10:00 AM – Jan 1, 4:00 PM$/)
  expect(send.mock.calls[0]![1]).toMatchObject({ lastDay: 'Jan 1' })
})
