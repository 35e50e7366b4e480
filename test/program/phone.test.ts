import { expect, it } from 'vitest'
import { isPbxInstalled, startPbx } from '../pbx/pbx'
import { startService } from '../service/service'
import { launch } from './launch'
import { openInbox } from './openInbox'

it.skipIf(!isPbxInstalled)('keeps the phone of the signed-in user registered, until sign-out', async () => {
  const pbx = await startPbx()
  await using service = await startService({ sipDomain: pbx.address })
  await using program = await launch({ api: service.api })
  const user = service.directory.member(1)
  const contacts = async () => {
    const bindings = await pbx.bindings(user.sipExtension!)
    return bindings.map(({ contact }) => contact)
  }

  const page = await openInbox(program, user)
  const overUdp = expect.stringMatching(/^sip:\d+@127\.[\d.]+:\d+;transport=udp;marnu=desktop$/)
  await expect.poll(contacts).toEqual([overUdp])

  // The socket is the host's, so the same one is there after a reload.
  const before = await contacts()
  const registered = page.waitForEvent('console', message => message.text().startsWith('Contact bound to'))
  await page.reload()
  await registered
  await expect.poll(contacts).toEqual(before)

  // The choice of another transport; the PBX forgets what the page that goes now leaves there.
  await pbx.restart()
  await page.evaluate(() => {
    localStorage.setItem('marnu-sip-transport', '{"state":{"transport":"tcp"},"version":2}')
  })
  await page.reload()
  const overTcp = expect.stringContaining(';transport=tcp;marnu=desktop')
  await expect.poll(contacts).toEqual([overTcp])
  await pbx.restart()
  await expect.poll(contacts).toEqual([overTcp])

  await page.getByRole('button', { name: 'Profile menu' }).click()
  await page.getByRole('button', { name: 'Log Out' }).click()
  await expect.poll(contacts).toEqual([])
  await pbx.stop()
})
