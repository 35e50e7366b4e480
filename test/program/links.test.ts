import { existsSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { expect, it } from 'vitest'
import { launch } from './launch'
import { heard, launchPlain, listen, plainWindow } from './plainPage'

it('dials a number from a link without showing its window', async () => {
  await using started = await launchPlain()
  const { program, page } = started
  const look = async () => (await program.desktop()).windows[plainWindow]
  // Its first appearance may come after the page's.
  await expect.poll(look).toMatchObject({ visible: true })
  await page.evaluate(() => window.desktopBridge!.windowControl('close'))
  await expect.poll(look).toMatchObject({ visible: false })
  await listen(page, 'dial-number', 'google-token')

  await program.startAgain('tel:abc')
  await program.startAgain('tel:+1%20(555)%20010-0123?x=1')
  await expect.poll(() => heard(page)).toEqual([['dial-number', '+15550100123']])
  expect(await look()).toMatchObject({ visible: false })

  await program.startAgain('marnu://google-callback?token=abc')
  await expect.poll(() => heard(page)).toContainEqual(['google-token', 'abc'])
  await expect.poll(look).toMatchObject({ visible: true, focused: true })
})

it('keeps what no page listens for until one asks, and hands it out once', async () => {
  await using started = await launchPlain({ args: ['marnu://calendar-oauth-callback'] })
  const { program, page } = started
  await program.startAgain('marnu://email-oauth-callback?connected=true')
  await program.startAgain('marnu://email-oauth-callback?connected=1&accountId=5')

  const ask = () =>
    page.evaluate(async () => {
      const { invoke } = window.desktopBridge!
      return [await invoke('get-pending-calendar-oauth'), await invoke('get-pending-email-oauth')]
    })
  expect(await ask()).toEqual([true, { connected: true, accountId: '5', error: null }])
  expect(await ask()).toEqual([false, null])
})

it('stays hidden when a number starts it', async () => {
  await using program = await launch({ args: ['tel:205'] })
  // The tray comes last.
  await expect.poll(async () => (await program.desktop()).tray).not.toBeNull()
  expect(Object.values((await program.desktop()).windows)).toMatchObject([{ visible: false }])
})

it('shows the sign-in for a number that nobody can dial yet, and keeps it', async () => {
  await using started = await launchPlain({ args: ['tel:205'] })
  const { program, page } = started
  const visible = async () => Object.values((await program.desktop()).windows)[0]?.visible
  await listen(page, 'dial-number')
  await page.evaluate(() => history.replaceState(null, '', '/login'))
  await expect.poll(visible).toBe(true)

  await page.evaluate(() => window.desktopBridge!.windowControl('close'))
  await expect.poll(visible).toBe(false)
  await program.startAgain('tel:206')
  await expect.poll(visible).toBe(true)
  expect(await page.evaluate(() => window.desktopBridge!.invoke('get-pending-dial'))).toBe('206')
  expect(await heard(page)).toEqual([])
})

it('registers itself for links of both kinds when it runs against a real service', async () => {
  await using program = await launch({ api: { backendUrl: 'https://api.company.test' } })
  const home = path.join(program.folder, 'home')
  const list = path.join(home, '.config/mimeapps.list')
  await expect.poll(() => existsSync(list)).toBe(true)
  expect(readFileSync(list, 'utf8')).toContain('x-scheme-handler/tel=marnu-client.desktop')
})

it('leaves phone links alone while somebody tries it on a made-up company', async () => {
  await using program = await launch()
  await program.window('main')
  expect((await program.desktop()).protocols).toEqual([])
})
