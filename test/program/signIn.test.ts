import { expect, it } from 'vitest'
import { startService } from '../service/service'
import { keptFolder } from './keptFolder'
import { launch, type Program } from './launch'
import { signIn } from './openInbox'

async function quit(program: Program) {
  await program.chooseInTray('Quit')
  await program.ended()
}

it('stays signed in across a restart, and signed out after signing out', async () => {
  await using service = await startService()
  using kept = keptFolder()
  const start = () => launch({ api: service.api, folder: kept.folder })
  const user = service.directory.member(1)

  await using first = await start()
  let page = await first.window('main')
  await signIn(page, user, 'wrong')
  await expect.poll(() => page.getByRole('alert').textContent()).toBe('Invalid credentials.')
  await signIn(page, user)
  await page.waitForURL('**/inbox**')
  const plain = await page.evaluate(() => JSON.stringify(localStorage))
  expect(plain).toContain(user.email)
  for (const { token } of service.traffic.requests) if (token) expect(plain).not.toContain(token)
  expect(plain).not.toContain(user.sipPassword)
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

it('stays signed in when it is killed right after a sign-in', async () => {
  await using service = await startService()
  using kept = keptFolder()
  await using first = await launch({ api: service.api, folder: kept.folder })
  const page = await first.window('main')
  await signIn(page, service.directory.member(1))
  await page.waitForURL('**/inbox**')
  await first.end()

  await using second = await launch({ api: service.api, folder: kept.folder })
  await (await second.window('main')).getByRole('button', { name: 'Profile menu' }).waitFor()
})
