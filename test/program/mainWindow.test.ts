import { expect, it } from 'vitest'
import { heard, launchPlain, listen, plainWindow } from './plainPage'

it('shows one window, which hides when it is closed and comes back from the tray or a second start', async () => {
  await using started = await launchPlain()
  const { program, page } = started
  const main = async () => (await program.desktop()).windows[plainWindow]
  await listen(page, 'app-focused')
  await expect.poll(main).toMatchObject({ visible: true, bounds: { width: 1600, height: 900 } })
  expect(Object.keys((await program.desktop()).windows)).toEqual([plainWindow])

  await page.evaluate(() => window.desktopBridge!.windowControl('close'))
  await expect.poll(main).toMatchObject({ visible: false })
  await program.chooseInTray('Open marnu')
  await expect.poll(main).toMatchObject({ visible: true, focused: true })
  await expect.poll(() => heard(page)).toContainEqual(['app-focused', undefined])

  await page.evaluate(() => window.desktopBridge!.windowControl('close'))
  await expect.poll(main).toMatchObject({ visible: false })
  expect(await program.startAgain()).toBe(0)
  await expect.poll(main).toMatchObject({ visible: true, focused: true })

  await program.chooseInTray('Quit')
  expect(await program.ended()).toBe(0)
})

it('starts its page again when that has crashed', async () => {
  await using started = await launchPlain()
  const { program, page } = started
  const crashed = new Promise(resolve => page.once('crash', resolve))
  const devTools = await page.context().newCDPSession(page)
  void devTools.send('Page.crash').catch(() => {})
  await crashed
  await expect
    .poll(async () => Object.keys((await program.desktop()).windows))
    .toEqual([expect.stringMatching(/^app:\/\/local\/(index\.html|login)$/)])
})

it('keeps its pages, and opens other addresses in the system', async () => {
  await using started = await launchPlain()
  const { program, page } = started
  const opened = async () => (await program.desktop()).opened
  const follow = (href: string, target = '') =>
    page.evaluate(
      ([href, target]) => Object.assign(document.createElement('a'), { href, target }).click(),
      [href, target],
    )

  await follow('https://example.com/page')
  await expect.poll(opened).toEqual(['https://example.com/page'])
  await page.evaluate(() => window.open('HTTPS://example.com/new'))
  await expect.poll(opened).toHaveLength(2)

  await follow('mailto:link@example.com')
  for (const url of ['file:///etc/passwd', 'HTTPS://example.com', 'mailto:a@b.example']) {
    await page.evaluate(url => window.desktopBridge!.openExternal(url), url)
  }
  await expect
    .poll(opened)
    .toEqual(['https://example.com/page', 'https://example.com/new', 'mailto:a@b.example'])
  expect(new URL(page.url()).pathname).toBe('/index.html')

  const answer = await page.evaluate(async () => {
    const missing = await fetch('/missing.css')
    return [missing.status, await missing.text(), (await fetch('/settings')).headers.get('content-type')]
  })
  expect(answer).toEqual([404, 'Not Found', 'text/html'])
})

it('marks the tray while something is unread', async () => {
  await using started = await launchPlain()
  const { program, page } = started
  const report = (count: unknown) =>
    page.evaluate(count => window.desktopBridge!.setUnreadBadge(count as number, null), count)
  const shown = async () => {
    const { badge, tray } = await program.desktop()
    return [badge, tray?.tooltip]
  }
  // The tray comes only after the page has loaded.
  await expect.poll(shown).toEqual([0, 'marnu'])
  const plain = (await program.desktop()).tray?.image

  await report(3)
  await expect.poll(shown).toEqual([3, 'marnu — new missed calls, SMS, chat messages or emails'])
  expect((await program.desktop()).tray?.image).not.toBe(plain)
  for (const count of [2.5, -1, '3', null]) await report(count)
  await page.evaluate(() => window.desktopBridge!.invoke('get-app-info'))
  expect((await program.desktop()).badge).toBe(3)
  await report(0)
  await expect.poll(shown).toEqual([0, 'marnu'])
  expect((await program.desktop()).tray?.image).toBe(plain)
})
