import { expect, it } from 'vitest'
import { isPbxInstalled, startPbx } from '../pbx/pbx'
import { startPhone } from '../pbx/phone'
import { startService } from '../service/service'
import { launch } from './launch'
import { openInbox } from './openInbox'

it.skipIf(!isPbxInstalled)(
  'leaves nobody on a silent line: not by a reload, a crash, its end or a log-off',
  async () => {
    const pbx = await startPbx()
    const desk = await startPhone(pbx, '905')
    await using service = await startService({ sipDomain: pbx.address })
    const start = () => launch({ api: service.api, args: ['--use-fake-device-for-media-stream'] })
    await using program = await start()
    const user = service.directory.member(1)
    const page = await openInbox(program, user)
    const isRegistered = async () => (await pbx.bindings(user.sipExtension!)).length > 0

    const call = async (from = program) => {
      await expect.poll(isRegistered).toBe(true)
      await from.startAgain('tel:905')
      await desk.next('CALL_ESTABLISHED')
    }

    await call()
    await page.getByRole('button', { name: 'System status' }).click()
    await page.getByRole('button', { name: 'Refresh App' }).click()
    await desk.next('CALL_CLOSED')

    await call()
    await page.goto('chrome://crash').catch(() => {})
    await desk.next('CALL_CLOSED')

    await call()
    const asked = Date.now()
    await program.chooseInTray('Quit')
    await desk.next('CALL_CLOSED')
    await expect.poll(isRegistered).toBe(false)
    expect(Date.now() - asked).toBeLessThan(3000)
    expect(await program.ended()).toBe(0)

    await using next = await start()
    await openInbox(next, user)
    await call(next)
    await next.endSession()
    await desk.next('CALL_CLOSED')
    await expect.poll(isRegistered).toBe(false)
    await desk.stop()
    await pbx.stop()
  },
)
