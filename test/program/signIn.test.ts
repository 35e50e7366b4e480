import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, it } from 'vitest'
import { PASSWORD } from '../service/directory'
import { startService } from '../service/service'
import { launch, type Program } from './launch'

async function quit(program: Program) {
  await program.chooseInTray('Quit')
  await program.ended()
}

it('stays signed in across a restart, and signed out after signing out', async () => {
  await using service = await startService()
  const folder = mkdtempSync(path.join(tmpdir(), 'sign-in-'))
  using _folder = { [Symbol.dispose]: () => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }) }
  const start = () => launch({ api: service.api, folder })
  const user = service.directory.member(1)

  await using first = await start()
  let page = await first.window('main')
  await page.getByLabel('Email').fill(user.email)
  await page.getByLabel('Password', { exact: true }).fill('wrong')
  await page.getByRole('button', { name: 'Sign in' }).click()
  await expect.poll(() => page.getByRole('alert').textContent()).toBe('Invalid credentials.')
  await page.getByLabel('Password', { exact: true }).fill(PASSWORD)
  await page.getByRole('button', { name: 'Sign in' }).click()
  await page.waitForURL('**/inbox**')
  const kept = await page.evaluate(() => JSON.stringify(localStorage))
  expect(kept).toContain(user.email)
  for (const { token } of service.traffic.requests) if (token) expect(kept).not.toContain(token)
  expect(kept).not.toContain(user.sipPassword)
  await page.getByRole('button', { name: 'Collapse sidebar' }).click()
  await quit(first)

  const refreshes = service.traffic.to('GET /api/token/refresh').length
  await using second = await start()
  page = await second.window('main')
  await page.waitForURL('**/inbox**')
  await service.traffic.arrival('GET /api/token/refresh', refreshes + 1)
  await page.getByRole('button', { name: 'Expand sidebar' }).first().waitFor()
  await page.getByRole('button', { name: 'Profile menu' }).click()
  await page.getByRole('button', { name: 'Log Out' }).click()
  await page.waitForURL('**/login')
  await quit(second)

  await using third = await start()
  page = await third.window('main')
  await page.waitForURL('**/login')
  await page.getByRole('heading', { name: 'Welcome back' }).waitFor()
})
