import { describe, expect, it } from 'vitest'
import { isPbxInstalled, startPbx } from '../pbx/pbx'
import { startPhone } from '../pbx/phone'
import { startService } from '../service/service'
import { launch } from './launch'
import { openInbox } from './openInbox'

/** The program of somebody who can call a colleague's desk phone. */
async function start() {
  const ends = new AsyncDisposableStack()
  const pbx = ends.adopt(await startPbx(), pbx => pbx.stop())
  const desk = ends.adopt(await startPhone(pbx, '905'), desk => desk.stop())
  const service = ends.use(await startService({ sipDomain: pbx.address }))
  const args = ['--use-fake-device-for-media-stream']
  const program = ends.use(await launch({ api: service.api, args }))
  const user = service.directory.member(1)
  const page = await openInbox(program, user)
  const isRegistered = async () => (await pbx.bindings(user.sipExtension!)).length > 0
  return {
    program,
    page,
    desk,
    isRegistered,
    async call() {
      await expect.poll(isRegistered).toBe(true)
      await program.startAgain('tel:905')
      await desk.next('CALL_ESTABLISHED')
    },
    [Symbol.asyncDispose]: () => ends.disposeAsync(),
  }
}

describe.skipIf(!isPbxInstalled)('leaves nobody on a silent line', () => {
  it('by a reload, a crash or its end', async () => {
    await using started = await start()
    const { program, page, desk, isRegistered, call } = started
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
  })

  it('when Windows logs its user off', async () => {
    await using started = await start()
    await started.call()
    await started.program.endSession()
    await started.desk.next('CALL_CLOSED')
    await expect.poll(started.isRegistered).toBe(false)
  })
})
