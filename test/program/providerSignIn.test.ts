import { expect, it } from 'vitest'
import { startService } from '../service/service'
import { keptFolder } from './keptFolder'
import { launch } from './launch'

it('signs in with Google when the user asked for it, also when the link has to start the program', async () => {
  await using service = await startService()
  using kept = keptFolder()
  const { folder } = kept
  const { token } = service.sessions.open(service.directory.member(2))
  const link = `marnu://google-callback?token=${token}`

  // Any web page can open such a link: this one starts the program just before the user begins.
  await using first = await launch({ api: service.api, folder, args: [link] })
  let page = await first.window('main')
  await page.getByRole('button', { name: 'Continue with Google' }).click()
  await expect
    .poll(async () => (await first.desktop()).opened)
    .toEqual([expect.stringContaining('/api/auth/google/login?source=')])
  // What hears the links loads behind the form.
  await page.waitForLoadState('networkidle')
  await first.startAgain(link.replace('google', 'apple'))
  await first.startAgain('marnu://apple-callback?registrationToken=r&nextStep=account_type')
  expect(service.traffic.to('GET /api/users/profile')).toEqual([])
  expect(new URL(page.url()).pathname).toBe('/login')
  await first.chooseInTray('Quit')
  await first.ended()

  await using second = await launch({ api: service.api, folder, args: [link] })
  page = await second.window('main')
  await page.waitForURL('**/inbox**')
  await page.getByText('Marcus Bell').first().waitFor()
})
