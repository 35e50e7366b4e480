import { expect, it } from 'vitest'
import { replaceTransport } from '@/core/services/serviceClients'
import { fakeWire, lostConnection, refuse } from '@/test/wire'
import { busyHours, dayLabel, formatTalkTime, hourLabel, percentChange } from './analyticsTexts'
import { reportsClient } from './reportsClient'
import { analyticsErrorMessage } from './useAnalyticsData'

it.each([
  [15, 16, -6.2],
  [17, 16, 6.3],
  [1, 3, -66.7],
  [0, 5, -100],
  [5, 0, null],
  [5, null, null],
])('%s after %s is a change of %s', (current, previous, change) => {
  expect(percentChange(current, previous)).toBe(change)
})

it.each([
  [0, '0:00'],
  [59.5, '1:00'],
  [125, '2:05'],
  [3725, '62:05'],
])('%s seconds read %s', (seconds, text) => expect(formatTalkTime(seconds)).toBe(text))

it('names days and hours, and leaves out the quiet ones around the day', () => {
  expect(dayLabel('2026-05-11', { weekday: 'short' })).toBe('11 Mon')
  expect(dayLabel('2026-05-11', { month: 'short' })).toBe('May 11')
  expect(dayLabel('week 19', { weekday: 'short' })).toBe('week 19')
  const hours = Array.from({ length: 24 }, (_, hour) => ({
    hour,
    totalCalls: hour === 9 || hour === 17 ? 1 : 0,
  }))
  expect(busyHours(hours).map(({ hour }) => hourLabel(hour))).toEqual(
    '9AM 10AM 11AM 12PM 1PM 2PM 3PM 4PM 5PM'.split(' '),
  )
  expect(busyHours([{ hour: 3, totalCalls: 0 }])).toEqual([])
})

it.each([
  [refuse(403), /admins only/],
  [refuse(400, { error: 'Not that far back' }), /^Not that far back$/],
  [refuse(400), /not one this report can answer/],
  [refuse(503), /Try again in a moment/],
  [refuse(404), /Could not reach/],
  [lostConnection, /Could not reach/],
])('says in its own words why there are no figures', async (answer, text) => {
  replaceTransport(fakeWire({ 'GET /api/v1/daily': answer }).adapter)
  const failure = await reportsClient.fetchDaily('week', new AbortController().signal).catch(error => error)
  expect(analyticsErrorMessage(failure)).toMatch(text)
})
