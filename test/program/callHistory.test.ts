import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { MAIN_LINE } from '../../canned/data/company'
import { contactPhone } from '../../canned/data/contacts'
import { startService } from '../service/service'
import { keptFolder } from './keptFolder'
import { launch } from './launch'
import { openInbox } from './openInbox'

/** Two people; then nobody says a word for seven seconds. */
const words = [
  [0.2, 'Good', 0],
  [0.6, 'morning.', 0],
  [1.2, 'Hello,', 1],
  [2.4, 'Maya!', 1],
  [10, 'Hello', 0],
  [10.5, 'again.', 0],
].map(([start, text, speaker]) => ({
  text: String(text),
  start: Number(start),
  end: Number(start) + 0.6,
  type: 'word' as const,
  speaker_id: `speaker_${speaker}`,
  logprob: 0,
}))

const idsOf = (page: Page) =>
  page.locator('[data-call]').evaluateAll(rows => rows.map(row => Number((row as HTMLElement).dataset.call)))

it('looks up and replays past calls, and keeps them for the next start but not for the next user', async () => {
  using kept = keptFolder()
  const { folder } = kept
  await using service = await startService()
  const { history, traffic } = service
  const customer = { ownerNumber: MAIN_LINE, peerNumber: contactPhone(1) }
  const canned = history.items.find(item => item.transcript)!.transcript!
  for (let seconds = 1; seconds <= 60; seconds++) {
    history.add({ ...customer, type: 'call', duration: seconds })
  }
  {
    await using program = await launch({ api: service.api, folder })
    const page = await openInbox(program, service.directory.member(1))
    // The inbox opens the customer's conversation, which reads it.
    await traffic.arrival('PATCH /api/conversations/:id')
    await page.getByRole('link', { name: 'Calls' }).click()
    await page.locator('[data-call]').first().waitFor()

    const recorded = history.addCall({
      ...customer,
      duration: 14,
      recordingType: 'recording',
      recordingPath: 'greeting.wav',
      transcript: { ...canned, words },
    })
    await expect.poll(async () => (await idsOf(page))[0]).toBe(recorded.id)
    service.sockets.history.lose()
    const missed = history.addCall({ ...customer, duration: 5 })
    await expect.poll(async () => (await idsOf(page))[0]).toBe(missed.id)
    await page.locator('[data-slot=calls-list]').evaluate(list => list.scrollTo(0, list.scrollHeight))
    await expect.poll(async () => (await idsOf(page)).at(-1)).toBeLessThan(recorded.id - 26)
    await page.locator('[data-slot=calls-list]').evaluate(list => list.scrollTo(0, 0))

    const row = page.locator(`[data-call="${recorded.id}"]`)
    const spoken = page.locator('.bg-highlight')
    await row.click()
    await page.getByText('Silence · 7s').waitFor()
    await page.locator('audio').waitFor({ state: 'attached' })
    await page.getByText('Hello', { exact: true }).click()
    await expect.poll(() => spoken.textContent()).toBe('again.')

    await row.click({ button: 'right' })
    await page.getByRole('menuitem', { name: 'Mark as Unread' }).click()
    await traffic.arrival('PATCH /api/conversations/:id', 2)
    await row.click({ button: 'right' })
    await page.getByRole('menuitem', { name: 'Mark as Read' }).click()
    await traffic.arrival('PATCH /api/conversations/:id', 3)
    // A killed browser loses what it was about to write.
    await program.chooseInTray('Quit')
    await program.ended()
  }
  const newest = history.items.filter(({ type }) => type === 'call').at(-1)!.id
  const held = Array.from({ length: 6 }, () => traffic.hold('GET /api/conversation_items'))
  await using program = await launch({ api: service.api, folder })
  const page = await program.window('main')
  await page.getByRole('link', { name: 'Calls' }).click()
  await expect.poll(async () => (await idsOf(page))[0]).toBe(newest)
  for (const answer of held) answer.release()

  await page.getByRole('button', { name: 'Missed' }).click()
  await page.getByRole('button', { name: 'Profile menu' }).click()
  await page.getByRole('button', { name: 'Log Out' }).click()
  await page.waitForURL('**/login')
  expect(await page.evaluate(() => localStorage.getItem('calls-storage'))).toBeNull()
  await openInbox(program, service.directory.member(2))
  await page.getByRole('link', { name: 'Calls' }).click()
  await page.locator('[data-call]').first().waitFor()
  expect(await page.getByRole('button', { name: 'All', exact: true }).getAttribute('aria-pressed')).toBe(
    'true',
  )
})
