import { describe, expect, it } from 'vitest'
import { launchPlain, plainWindow } from './plainPage'
import { isDesktopInstalled, startDesktop } from './xDesktop'

describe.skipIf(!isDesktopInstalled)('on a desktop with a window manager', () => {
  it('keeps the focus where it is while calls show on top', async () => {
    await using desktop = await startDesktop()
    await using started = await launchPlain({ display: desktop.name })
    const { program, page } = started
    const state = async () => (await program.desktop()).windows[plainWindow]
    await expect.poll(state).toMatchObject({ visible: true, focused: true })
    expect(await page.evaluate(() => [innerWidth, innerHeight])).toEqual([1600, 900])

    const callsOnTop = async () => {
      const window = await desktop.findWindow(290)
      return window !== undefined && (await desktop.has(window, '_NET_WM_STATE_ABOVE'))
    }
    const { screen } = desktop
    const active = () => screen.read(screen.root, '_NET_ACTIVE_WINDOW')
    const focused = await active()
    const seen = new Set<number | undefined>()
    screen.on('changed', async () => seen.add((await active())[0]))
    for (let round = 0; round < 3; round++) {
      await page.evaluate(() => window.desktopBridge!.send('active-calls-sync', [{ id: 'a' }]))
      await expect.poll(callsOnTop).toBe(true)
      await page.evaluate(() => window.desktopBridge!.send('active-calls-sync', []))
      await expect.poll(callsOnTop).toBe(false)
    }
    expect([...seen]).toEqual(focused)
  })

  it('hides when the desktop closes its window, and comes back from the tray', async () => {
    await using desktop = await startDesktop()
    await using started = await launchPlain({ display: desktop.name })
    const { program, page } = started
    // Playwright would answer the page's question in place of the program.
    page.on('dialog', () => {})
    const state = async () => (await program.desktop()).windows[plainWindow]
    await expect.poll(state).toMatchObject({ visible: true, focused: true })

    desktop.screen.request((await desktop.findWindow(1600))!, '_NET_CLOSE_WINDOW', [0, 2])
    await expect.poll(() => desktop.findWindow(1600)).toBeUndefined()
    await expect.poll(state).toMatchObject({ visible: false, focused: false })

    await program.chooseInTray('Open marnu')
    await expect.poll(() => desktop.findWindow(1600)).toBeDefined()
    await expect.poll(state).toMatchObject({ visible: true, focused: true })
  })
})
