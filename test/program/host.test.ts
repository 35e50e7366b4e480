import { expect, it } from 'vitest'
import { launch } from './launch'

it('tries', async () => {
  await using program = await launch()
  const page = await program.window('main')
  console.log(page.url(), await page.evaluate(() => Object.keys(window.desktopBridge!)))
  console.log(await program.desktop().then(d => ({ ...d, tray: { ...d.tray, image: d.tray?.image.length } })))
  console.log(program.log)
  expect(1).toBe(1)
})
