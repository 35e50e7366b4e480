import type { Page } from 'playwright-core'
import { type Member, PASSWORD } from '../service/directory'
import type { Program } from './launch'

/** Signs in, and answers the main window once its inbox has opened the first conversation. */
export async function openInbox(program: Program, { email }: Member): Promise<Page> {
  const page = await program.window('main')
  await page.getByLabel('Email').fill(email)
  await page.getByLabel('Password', { exact: true }).fill(PASSWORD)
  await page.getByRole('button', { name: 'Sign in' }).click()
  await page.waitForURL('**/inbox#*')
  return page
}
