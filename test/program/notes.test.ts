import { expect, it } from 'vitest'
import { PASSWORD } from '../service/directory'
import { startService } from '../service/service'
import { launch } from './launch'
import { openInbox } from './openInbox'

it('shows at once what colleagues write, change and delete', async () => {
  await using service = await startService()
  await using program = await launch({ api: service.api })
  const page = await openInbox(program, service.directory.member(1))
  await page.getByRole('link', { name: 'Notes' }).click()
  const notes = page.locator('tr[data-note]')
  await notes.first().waitFor()
  const count = await notes.count()

  const { backendUrl, notesUrl } = service.api
  const send = async (method: string, url: string, body: object, token = '') => {
    const type = method === 'PATCH' ? 'application/merge-patch+json' : 'application/json'
    const headers = { 'Content-Type': type, ...(token && { Authorization: `Bearer ${token}` }) }
    const answer = await (await fetch(url, { method, headers, body: JSON.stringify(body) })).text()
    return answer && JSON.parse(answer)
  }
  const colleague = { username: service.directory.member(2).email, password: PASSWORD }
  const { token } = await send('POST', `${backendUrl}/api/login`, colleague)
  const note = { refType: 'general', refId: 'x', body: 'Call back on Friday' }
  const { id } = await send('POST', `${notesUrl}/api/notes`, note, token)
  await expect.poll(() => notes.first().textContent()).toContain('Call back on Friday')
  await send('PATCH', `${notesUrl}/api/notes/${id}`, { body: 'Call back on Monday' }, token)
  await expect.poll(() => notes.first().textContent()).toContain('Call back on Monday')
  await send('DELETE', `${notesUrl}/api/notes/${id}`, {}, token)
  await expect.poll(() => notes.count()).toBe(count)
})
