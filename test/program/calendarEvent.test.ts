import { expect, it } from 'vitest'
import { startService } from '../service/service'
import { launch } from './launch'
import { openInbox } from './openInbox'

it('puts a conversation into each chosen calendar once, on the day meant here', async () => {
  await using service = await startService()
  const env = { TZ: 'America/New_York' }
  await using program = await launch({ api: service.api, args: [service.trust], env })
  const page = await openInbox(program, service.directory.member(1))
  await page.getByRole('button', { name: 'More actions' }).click()
  await page.getByRole('menuitem', { name: 'Add to calendar' }).click()

  const dialog = page.getByRole('dialog', { name: 'New event' })
  const title = dialog.getByRole('textbox', { name: 'Title' })
  const name = await title.inputValue()
  await title.fill(`Visit ${name}`)
  await dialog.getByRole('switch', { name: 'All day' }).click()
  await dialog.getByRole('button', { name: 'Personal' }).click()
  await dialog.getByRole('checkbox', { name: 'Work' }).click()

  service.traffic.refuse('POST /api/calendars/work/events', 403, { error: 'Nobody may write here' })
  await dialog.getByRole('button', { name: 'Save' }).click()
  await page.getByText('Nobody may write here').waitFor()
  expect(await title.inputValue()).toBe(`Visit ${name}`)
  await dialog.getByRole('button', { name: 'Save' }).click()
  await page.getByText('Event added to calendar').waitFor()
  await dialog.waitFor({ state: 'detached' })

  const events = service.calendars.events.filter(({ summary }) => summary === `Visit ${name}`)
  expect(events.map(({ calendarId }) => calendarId)).toEqual(['personal', 'work'])
  for (const { start, end, allDay, timeZone, description } of events) {
    expect({ allDay, timeZone, end }).toEqual({ allDay: true, timeZone: env.TZ, end: start })
    expect(new Date(start).toLocaleTimeString('en-GB', { timeZone })).toBe('00:00:00')
    expect(description).toMatch(new RegExp(`^Marnu contact: ${name} · \\(\\d{3}\\) `))
  }
})

it('comes to the front with the calendars that were connected in the browser', async () => {
  await using service = await startService()
  await using program = await launch({ api: service.api, args: [service.trust] })
  const page = await openInbox(program, service.directory.member(1))
  await page.evaluate(() => {
    history.pushState(null, '', '/settings/calendar')
    dispatchEvent(new PopStateEvent('popstate'))
  })
  await page.getByRole('button', { name: 'Connect Google Calendar' }).click()
  await expect
    .poll(async () => (await program.desktop()).opened)
    .toContainEqual(expect.stringMatching(/\/google$/))
  await page.evaluate(() => window.desktopBridge!.windowControl('close'))
  service.calendars.connect('office@larkfield.example.com')
  await program.startAgain('marnu://calendar-oauth-callback')
  await page.waitForURL('**/calendar')
  await page.getByText('Google Calendar connected').waitFor()
  await page.getByText('Google · office@larkfield.example.com').first().waitFor()
  const { windows } = await program.desktop()
  expect(Object.values(windows)[0]).toMatchObject({ visible: true, focused: true })
})
