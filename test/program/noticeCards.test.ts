import { expect, it, vi } from 'vitest'
import { MAIN_LINE } from '../../canned/data/company'
import { contactPhone } from '../../canned/data/contacts'
import { patient } from '../patience'
import { startService } from '../service/service'
import { launch } from './launch'
import { openInbox } from './openInbox'

const customer = { ownerNumber: MAIN_LINE, peerNumber: contactPhone(1) }

it('answers and opens messages from the corner of the screen', async () => {
  await using service = await startService()
  await using program = await launch({ api: service.api })
  const page = await openInbox(program, service.directory.member(1))
  await page.evaluate(() => {
    const durations = { sms: null, chat: null }
    localStorage.setItem('marnu-notification-durations', JSON.stringify({ state: { durations }, version: 0 }))
  })
  // The renewal that follows a sign-in changes the connection, and what comes in between is not announced.
  const renewal = await service.traffic.arrival('GET /api/token/refresh')
  await service.sockets.history.until(({ connections }) =>
    connections.some(({ token }) => token !== renewal.token),
  )
  await page.evaluate(() => window.desktopBridge!.windowControl('close'))

  service.history.receiveSms({ ...customer, message: 'Are you open today?' })
  const popup = await program.window('popup')
  const cards = popup.getByRole('article')
  await cards.filter({ hasText: 'Are you open today?' }).getByRole('button', { name: 'Reply' }).click()
  const field = popup.getByPlaceholder('Type a reply...')

  // A session that cannot be renewed is the reply's trouble alone: the main window stays signed in.
  service.traffic.refuse('POST /send-sms-telnyx', 401)
  service.traffic.refuse('POST /send-sms-telnyx', 401)
  service.traffic.refuse('GET /api/token/refresh', 500)
  await field.fill('Until six.')
  await field.press('Enter')
  await popup.getByRole('alert').waitFor()
  expect(await field.inputValue()).toBe('Until six.')
  // The session is renewed a moment later, by itself.
  await service.traffic.arrival('GET /api/token/refresh', 3)
  await vi.waitFor(async () => {
    await field.press('Enter')
    await popup.getByText('Sent!').waitFor({ timeout: 3000 })
  }, patient)
  await expect.poll(() => program.openWindow('popup')).toBeUndefined()
  expect(service.history.items.at(-1)).toMatchObject({ ...customer, message: 'Until six.' })

  const { id, conversation } = service.history.receiveSms({ ...customer, message: 'Thank you!' })
  await (await program.window('popup')).getByText('Thank you!').click()
  await page.waitForURL(`**/inbox#${conversation.split('/').at(-1)}-${id}`)
  const windows = async () => Object.values((await program.desktop()).windows)
  await expect.poll(windows).toEqual([expect.objectContaining({ visible: true, focused: true })])

  await page.evaluate(() => window.desktopBridge!.windowControl('close'))
  service.chat.say(service.directory.member(2), 'general', '<p>Lunch?</p>')
  await (await program.window('popup')).getByText('Lunch?', { exact: true }).click()
  await page.waitForURL(`**/chats#${service.chat.channel('general').id}`)
})

it('tells of new mail by one card while the window is hidden, and opens it', async () => {
  await using service = await startService()
  await using program = await launch({ api: service.api })
  const page = await openInbox(program, service.directory.member(1))
  // What comes before the first look at the mail is no news.
  await service.traffic.arrival('GET /api/inbox/threads')
  const renewal = await service.traffic.arrival('GET /api/token/refresh')
  await service.sockets.notifier.until(({ connections }) =>
    connections.some(({ token }) => token !== renewal.token),
  )
  await page.evaluate(() => window.desktopBridge!.windowControl('close'))
  service.mail.receive('sales@larkfield.example.com', { subject: 'Price list?' })
  const popup = await program.window('popup')
  await popup.getByText('Price list?').waitFor()
  expect(await popup.getByRole('article').count()).toBe(1)
  await popup.getByText('Price list?').click()
  await page.getByRole('region', { name: 'Conversation' }).getByText('When will the desks arrive?').waitFor()
})
