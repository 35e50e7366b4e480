import type { Page } from 'playwright-core'
import { type Member, PASSWORD } from '../service/directory'
import type { Program } from './launch'

export async function signIn(page: Page, { email }: Member, password = PASSWORD): Promise<void> {
  await page.getByLabel('Email').fill(email)
  await page.getByLabel('Password', { exact: true }).fill(password)
  await page.getByRole('button', { name: 'Sign in' }).click()
}

/** Signs in, and answers the main window once its inbox has opened the first conversation. */
export async function openInbox(program: Program, user: Member): Promise<Page> {
  const page = await program.window('main')
  await signIn(page, user)
  await page.waitForURL('**/inbox#*')
  return page
}
