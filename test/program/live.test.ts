import { expect, it } from 'vitest'
import { startService } from '../service/service'
import { launch } from './launch'
import { openInbox } from './openInbox'

it('follows the three sockets through a new token, a lost connection and another user', async () => {
  await using service = await startService()
  await using program = await launch({ api: service.api })
  const { history, chat, notifier } = service.sockets
  const [user, colleague] = [service.directory.member(1), service.directory.member(2)]
  const tokens = () => [history, chat, notifier].map(socket => socket.connections.map(({ token }) => token))
  /** The profile is read with each new token: first at the sign-in, then after every renewal. */
  const newToken = async (number: number) =>
    (await service.traffic.arrival('GET /api/users/profile', number)).token

  const page = await openInbox(program, user)
  const renewed = await newToken(2)
  await expect.poll(tokens).toEqual([[renewed], [expect.any(String)], [renewed]])

  // A changed number brings a new token: two sockets fix theirs when they open, the chat's stays up.
  const openedBefore = [history.opened, chat.opened, notifier.opened]
  notifier.send('numbers:updated', { addedNumbers: [{}], removedNumbers: [] }, [user.uuid])
  const changed = await newToken(3)
  await expect.poll(tokens).toEqual([[changed], [expect.any(String)], [changed]])
  expect([history.opened, chat.opened, notifier.opened]).toEqual([
    openedBefore[0]! + 1,
    openedBefore[1],
    openedBefore[2]! + 1,
  ])

  const unreadTotals = () => service.traffic.to('GET /api/unread-count').length
  const totalsBefore = unreadTotals()
  chat.lose()
  await expect.poll(() => chat.opened).toBe(openedBefore[1]! + 1)
  await expect.poll(unreadTotals).toBeGreaterThan(totalsBefore)

  // A connection whose token has run out meanwhile comes back with a new one only.
  const renewals = () => service.traffic.to('GET /api/token/refresh').length
  const renewalsBefore = renewals()
  history.refuse()
  history.lose()
  await expect.poll(renewals).toBeGreaterThan(renewalsBefore)
  await expect.poll(() => tokens().flat()).toHaveLength(3)

  service.chat.say(user, 'general', '<p>My own words</p>')
  service.chat.say(colleague, 'general', '<p>Fish &amp; chips &amp;lt;today&amp;gt;?</p>')
  const toasts = page.getByRole('listitem').filter({ has: page.getByRole('button', { name: 'Open' }) })
  await expect
    .poll(() => toasts.allTextContents())
    .toEqual([
      expect.stringContaining(`${colleague.firstName} ${colleague.lastName}: Fish & chips &lt;today&gt;?`),
    ])

  await page.getByRole('button', { name: 'Profile menu' }).click()
  await page.getByRole('radio', { name: 'Busy' }).click()
  await expect.poll(() => service.floor.statusOf(user.uuid)).toBe('busy')
  await page.getByRole('button', { name: 'Log Out' }).click()
  await page.waitForURL('**/login')
  await expect.poll(() => tokens().flat()).toEqual([])

  await openInbox(program, colleague)
  await expect.poll(() => tokens().flat()).toHaveLength(3)
  await page.getByRole('button', { name: `Profile menu of ${colleague.firstName}` }).waitFor()
  expect(await page.getByRole('link', { name: /^(Notes|Team|Analytics)$/ }).allTextContents()).toEqual([
    'Notes',
  ])
  expect(new Set(history.connections.map(({ user }) => user))).toEqual(new Set([colleague.uuid]))
})
