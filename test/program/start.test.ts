import { expect, it } from 'vitest'
import { launch } from './launch'

it('starts once, and a second start brings the first forward', async () => {
  await using program = await launch()
  const page = await program.window('main')
  await expect.poll(() => page.evaluate(() => window.desktopBridge?.platform)).toBe(process.platform)
  expect(await program.startAgain()).toBe(0)
})
