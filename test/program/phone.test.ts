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

  // Another transport registers it anew, at once.
  await page.evaluate(() => location.assign('/settings/preferences'))
  await page.getByRole('combobox', { name: 'SIP transport' }).click()
  await page.getByRole('option', { name: 'TCP' }).click()
  const overTcp = expect.stringContaining(';transport=tcp;marnu=desktop')
  await expect.poll(contacts).toEqual([overTcp])
  await pbx.restart()
  await expect.poll(contacts).toEqual([overTcp])

  await page.getByRole('button', { name: 'Profile menu' }).click()
  await page.getByRole('button', { name: 'Log Out' }).click()
  await expect.poll(contacts).toEqual([])
  await pbx.stop()
})
