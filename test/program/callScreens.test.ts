import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { isPbxInstalled, type Pbx, startPbx } from '../pbx/pbx'
import { startPhone } from '../pbx/phone'
import { type StandInService, startService } from '../service/service'
import { launch, type Program } from './launch'
import { openInbox } from './openInbox'

/** Nothing waits this long when all is well. */
const patient = { timeout: 20_000 }

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const text = (page: Page) => page.locator('body').innerText()

/** The signed-in main window, once its phone can call. */
async function signIn(program: Program, service: StandInService, pbx: Pbx): Promise<Page> {
  const user = service.directory.member(1)
  const page = await openInbox(program, user)
  await expect.poll(() => pbx.bindings(user.sipExtension!), patient).toHaveLength(1)
  return page
}

it.skipIf(!isPbxInstalled)(
  'leads calls from the call window',
  async () => {
    const pbx = await startPbx()
    const [desk, customer] = [
      await startPhone(pbx, '905', { answerMode: 'manual' }),
      await startPhone(pbx, '906'),
    ]
    await using service = await startService({ sipDomain: pbx.address })
    await using program = await launch({ api: service.api, args: ['--use-fake-device-for-media-stream'] })
    const page = await signIn(program, service, pbx)

    await page.getByPlaceholder('Enter phone number').fill('905')
    await page.getByRole('complementary').getByRole('button', { name: 'Call' }).click()
    const window = await program.window('call')
    const height = async () => {
      const { windows } = await program.desktop()
      return Object.entries(windows).find(([url]) => url.includes('call-window'))?.[1].bounds.height ?? 0
    }
    await expect.poll(() => text(window), patient).toMatch(/Ringing/i)
    await desk.next('CALL_INCOMING')
    await desk.command('accept')
    await expect.poll(() => text(window), patient).toMatch(/In Call.*00:0\d/is)
    expect(await page.getByPlaceholder('Enter phone number').inputValue()).toBe('')

    const before = await height()
    await button(window, 'Keypad').click()
    await button(window, '5').click()
    expect(await desk.next('CALL_DTMF_START')).toMatchObject({ param: '5' })
    await expect.poll(height).toBeGreaterThan(before + 150)

    await button(window, 'Mute').click()
    await button(window, 'Unmute').waitFor()
    await button(window, 'Hold').click()
    await expect.poll(() => text(window), patient).toMatch(/On Hold/i)

    await customer.dial(service.directory.member(1).sipExtension!)
    await expect.poll(() => text(window), patient).toContain('Active Calls (2)')
    // Of two calls each has its buttons, named after the caller.
    await window.getByRole('button', { name: /^Answer / }).click()
    await customer.next('CALL_ESTABLISHED')
    await customer.command('hangup')
    await expect.poll(() => text(window), patient).toMatch(/On Hold/i)

    await button(window, 'Transfer').click()
    await window.getByPlaceholder('Search by name or extension…').fill('1002')
    await button(window, 'Marcus Bell Ext. 1002').click()
    expect((await desk.next('TRANSFER')).param).toContain('1002')
    await button(window, 'Hang up').click()
    await expect.poll(() => program.openWindow('call')).toBeUndefined()
    await Promise.all([desk.stop(), customer.stop()])
    await pbx.stop()
  },
  120_000,
)

it.skipIf(!isPbxInstalled)(
  'shows calls in the main window while that fills the screen',
  async () => {
    const pbx = await startPbx()
    const customer = await startPhone(pbx, '907')
    await using service = await startService({ sipDomain: pbx.address })
    await using program = await launch({ api: service.api, args: ['--use-fake-device-for-media-stream'] })
    const page = await signIn(program, service, pbx)
    await program.switchFullScreen()
    // A page that comes later has missed that the window fills the screen.
    await page.reload()

    await customer.dial(service.directory.member(1).sipExtension!)
    await button(page, '1 Incoming Call').waitFor()
    const calls = page.getByRole('region', { name: 'Live calls' })
    await expect.poll(() => calls.innerText()).toMatch(/Incoming.*907/is)
    expect(program.openWindow('call')).toBeUndefined()

    await program.switchFullScreen()
    const window = await program.window('call')
    await expect.poll(() => text(window), patient).toMatch(/Incoming.*907/is)
    await expect.poll(() => calls.count()).toBe(0)

    // Passed on while it still rings.
    await button(window, 'Transfer').click()
    await button(window, 'Marcus Bell Ext. 1002').click()
    await customer.next('CALL_CLOSED')
    await expect.poll(() => program.openWindow('call')).toBeUndefined()
    await customer.stop()
    await pbx.stop()
  },
  120_000,
)
