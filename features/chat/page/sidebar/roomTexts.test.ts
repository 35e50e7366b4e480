import { afterEach, expect, it, vi } from 'vitest'
import type { User } from '@/core/services/records'
import { lastMessagePreview } from '../../lastMessagePreview'
import { formatRoomTime } from './roomTime'

afterEach(() => vi.useRealTimers())

it.each([
  [1, '08:05'],
  [25, 'Yesterday'],
  [3 * 24, 'Sat'],
  [8 * 24, 'Mar 2'],
])('what happened %i hours ago reads %s', (hours, text) => {
  const now = new Date(2026, 2, 10, 9, 5)
  vi.useFakeTimers({ now })
  expect(formatRoomTime(new Date(now.getTime() - hours * 3_600_000).toISOString())).toBe(text)
})

const ann = '0190a1b2-0000-7000-8000-00000000000a'
const users = { [ann]: { uuid: ann, firstName: 'Ann', lastName: '', email: 'ann@example.com' } as User }
it.each([
  [null, null, 'No messages yet'],
  ['<p>See&nbsp;you &amp; <b>Ben</b></p>', null, 'See you & Ben'],
  ['a &amp;lt; b', null, 'a < b'],
  [`Ask @${ann.toUpperCase()}`, null, 'Ask @Ann'],
  [`Ask @${ann.replaceAll('a', 'b')}`, null, `Ask @${ann.replaceAll('a', 'b')}`],
  ['Ask @019e88db-98ed-7378-a59e-7ec464df8e3b', null, 'Ask @MARNU'],
  ['<p></p>', '🖼 2 photos', '🖼 2 photos'],
  ['<p></p>', null, '📎 Attachment'],
])('%j with the label %s previews as %s', (raw, label, text) =>
  expect(lastMessagePreview(raw, users, label)).toBe(text),
)
