import { readdirSync, readFileSync, statSync } from 'node:fs'
import path from 'node:path'
import { expect, inject, it } from 'vitest'
import { startService } from '../service/service'
import { builderPassword } from './builds'
import { launch } from './launch'
import { openInbox } from './openInbox'

/** The files below a folder that hold a text, as written or in the engine's two-byte form. */
function filesWith(folder: string, text: string): string[] {
  const forms = [Buffer.from(text), Buffer.from(text, 'utf16le')]
  return readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter(name => {
    const file = path.join(folder, name)
    if (!statSync(file, { throwIfNoEntry: false })?.isFile()) return false
    const bytes = readFileSync(file)
    return forms.some(form => bytes.includes(form))
  })
}

it('leaves neither token nor password nor texts in the clear on the disk', async () => {
  await using service = await startService()
  await using program = await launch({ api: service.api })
  const user = service.directory.member(1)
  const page = await openInbox(program, user)
  await page.getByText('Finance said yes').first().waitFor()
  const data = path.join(program.folder, 'data')
  await page.getByRole('button', { name: /^Profile menu/ }).click()
  await page.getByRole('button', { name: 'Log Out' }).click()
  await page.getByLabel('Email').waitFor()
  await program.chooseInTray('Quit')
  expect(await program.ended()).toBe(0)
  const secrets = [user.sipPassword, ...service.sessions.tokens]
  expect(secrets.filter(secret => filesWith(data, secret).length > 0)).toEqual([])
  expect(filesWith(path.join(data, 'engine/Default/Cache'), 'Finance said yes')).toEqual([])
})

it('is built without the variables of whoever builds it', () => {
  const { canned, service } = inject('builds')
  expect(filesWith(canned, builderPassword)).toEqual([])
  expect(filesWith(service, builderPassword)).toEqual([])
})
