import { afterEach, describe, expect, it, vi } from 'vitest'
import { actorOf, formatCallLength, formatCallListDate, outcomeOf } from './callRowTexts'

const call = {
  type: 'call',
  direction: 'inbound',
  missed: false,
  recordingType: null,
  answeredByUser: 'ann',
  originatedByUser: 'ben',
} as const

describe('the date of a call', () => {
  afterEach(() => void vi.useRealTimers())

  it.each([
    ['2026-03-05T00:05:00', '12:05 AM'],
    ['2026-03-04T23:59:00', 'Yesterday'],
    ['2026-03-03T12:00:00', 'Tue'],
    // Not yet seven whole days ago.
    ['2026-02-26T18:00:00', 'Thu'],
    ['2026-02-26T16:00:00', 'Feb 26'],
    ['2025-12-31T12:00:00', 'Dec 31, 2025'],
    ['', ''],
  ])('%s reads "%s"', (time, text) => {
    vi.useFakeTimers({ now: new Date('2026-03-05T17:00:00') })
    expect(formatCallListDate(time)).toBe(text)
  })
})

it.each([
  [null, '-'],
  [0, '-'],
  [9, '0:09'],
  [3725, '62:05'],
])('a length of %s seconds reads "%s"', (seconds, text) => expect(formatCallLength(seconds)).toBe(text))

it.each([
  [{}, 'Incoming call', { did: 'Answered by', userUuid: 'ann' }],
  [{ direction: 'outbound' }, 'Outgoing call', { did: 'Called by', userUuid: 'ben' }],
  [{ direction: 'outbound', originatedByUser: null }, 'Outgoing call', { did: 'Called by', userUuid: null }],
  [{ missed: true }, 'Missed call', null],
  [{ missed: true, recordingType: 'voicemail' }, 'Voicemail', null],
] as const)('%o shows "%s" and who took part', (fields, name, actor) => {
  expect(outcomeOf({ ...call, ...fields }).name).toBe(name)
  expect(actorOf({ ...call, ...fields })).toEqual(actor)
})
