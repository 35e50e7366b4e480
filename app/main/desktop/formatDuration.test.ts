import { expect, it } from 'vitest'
import { formatDuration } from './formatDuration'

it.each([
  [0, '00:00'],
  [65_999, '01:05'],
  [3_725_000, '1:02:05'],
  [36_000_000, '10:00:00'],
])('%d ms is %s', (ms, text) => expect(formatDuration(ms)).toBe(text))
