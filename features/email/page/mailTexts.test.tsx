import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { formatEmailListTime, formatEmailRelativeTime, groupThreadsByDate } from './mailTimes'
import { splitQuoted } from './reader/EmailMessageBody'
import { messageFileName } from './reader/EmailMessageView'
import { forwarded } from './reader/EmailThreadReader'
import { emailColorSeed, emailInitials, parseEmailSender } from './senderText'
import { foundWords } from './snippetText'

beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 4, 12, 15, 0) }))
afterEach(() => void vi.useRealTimers())

it.each([
  ['"Lee, Ann" <ann@example.com>', 'Lee, Ann', 'ann@example.com', 'LA'],
  ['ann.lee@example.com', 'ann.lee', 'ann.lee@example.com', 'AN'],
  [' Ann ', 'Ann', 'Ann', 'AN'],
  ['x', 'x', 'x', 'X'],
  ['', '', '', '?'],
])('reads the sender %j', (text, name, email, initials) => {
  expect(parseEmailSender(text)).toEqual({ name, email })
  expect(emailInitials(text)).toBe(initials)
})

it('gives an address its colour whatever name it comes with', () => {
  expect(emailColorSeed('Ann <Ann@Example.com>')).toBe(emailColorSeed('ann@example.com'))
})

it.each([
  [new Date(2026, 4, 12, 9, 5), '9:05 AM', 'Today', '6 hours ago'],
  [new Date(2026, 4, 11, 23, 59), 'Yesterday', 'Yesterday', '15 hours ago'],
  [new Date(2026, 4, 8), 'Friday', 'This week', '5 days ago'],
  [new Date(2026, 2, 5), 'Mar 5', 'March', '2 months ago'],
  [new Date(2025, 2, 5), 'Mar 5, 2025', 'March 2025', 'last year'],
  [new Date(2026, 4, 14), 'May 14', 'Today', 'tomorrow'],
])('%s is listed as %s, below "%s"', (date, time, label, relative) => {
  const latestMessageAt = date.toISOString()
  expect(formatEmailListTime(latestMessageAt)).toBe(time)
  expect(groupThreadsByDate([{ latestMessageAt }])[0]!.label).toBe(label)
  expect(formatEmailRelativeTime(latestMessageAt)).toBe(relative)
})

it('keeps the order of the list, also where its dates jump', () => {
  const threads = ['2026-05-12T10:00', '2026-05-12T09:00', 'no date', '2026-05-12T08:00']
  const groups = groupThreadsByDate(threads.map(latestMessageAt => ({ latestMessageAt })))
  expect(groups.map(({ label, threads }) => `${label} ${threads.length}`)).toEqual([
    'Today 2',
    'Older 1',
    'Today 1',
  ])
})

it('shows the words that a search has found, and no markup of the mail', () => {
  const snippet = 'R&amp;D: <em>desks</em> <img src=x onerror="alert(1)"><b>now</b><script>alert(1)</script>'
  expect(foundWords(snippet)).toEqual([
    { text: 'R&D: ', isFound: false },
    { text: 'desks', isFound: true },
    { text: ' ', isFound: false },
    { text: 'now', isFound: false },
  ])
})

it('sets quoted lines apart, from the first one on', () => {
  expect(splitQuoted('Yes.\n\n  > Now?\nAnn')).toEqual({ main: 'Yes.', quoted: '  > Now?\nAnn' })
  expect(splitQuoted('1 > 0')).toEqual({ main: '1 > 0', quoted: '' })
})

it('names a saved mail so that every system takes it', () => {
  expect(messageFileName('Re: a/b?')).toBe('Re_ a_b_.eml')
  expect(messageFileName('')).toBe('message.eml')
  expect(messageFileName('x'.repeat(100))).toHaveLength(84)
})

it.each([
  [{ bodyText: ' Text ' }, 'Text'],
  [{ bodyHtml: '<p>From <b>HTML</b></p>', snippet: 'Short' }, 'From HTML'],
  [{ snippet: 'Short' }, 'Short'],
])('forwards %j as "%s"', (email, text) => {
  const { subject, bodyText } = forwarded({ subject: 'Fwd: A', sender: 'Ann', ...email } as never)
  expect(subject).toBe('Fwd: A')
  expect(bodyText.split('\n')).toEqual([
    ...['', '', '---------- Forwarded message ---------', 'From: Ann', 'Date: unknown date', '', text],
  ])
})

it('forwards a very long text as a file, and its beginning', async () => {
  const whole = 'Again. '.repeat(20_000).trim()
  const { bodyText, attachments } = forwarded({ bodyText: whole } as never)
  expect(bodyText.length).toBeLessThan(60_000)
  expect(await attachments[0]!.file.text()).toBe(whole)
})
