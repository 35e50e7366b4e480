import { expect, it } from 'vitest'
import { PASSWORD } from '../service/directory'
import { startService } from '../service/service'
import { launch } from './launch'
import { openInbox } from './openInbox'

it('answers a customer, and follows the text and what a colleague thinks of it', async () => {
  await using service = await startService()
  await using program = await launch({ api: service.api })
  const page = await openInbox(program, service.directory.member(1))

  const box = page.getByRole('textbox', { name: 'Message' })
  const sent = page.getByRole('article').filter({ hasText: 'On our way' })
  service.traffic.refuse('POST /send-sms-telnyx', 402, { error: 'No credit left' })
  await box.fill('On our way')
  await box.press('Enter')
  await page.getByText('No credit left').waitFor()
  await expect.poll(() => box.inputValue()).toBe('On our way')

  // The service's record of the text overtakes the answer to its sender, who can write on.
  const answer = service.traffic.hold('POST /send-sms-telnyx')
  await box.press('Enter')
  await sent.getByRole('img', { name: 'Delivered' }).waitFor()
  await box.fill('And there')
  await page.getByRole('button', { name: 'Send', disabled: false }).click()
  await page.getByRole('article').filter({ hasText: 'And there' }).waitFor()
  answer.release()
  expect(await sent.count()).toBe(1)

  const { backendUrl, historyUrl } = service.api
  const post = async (url: string, body: object, token = '') => {
    const headers = { 'Content-Type': 'application/json', ...(token && { Authorization: `Bearer ${token}` }) }
    return (await fetch(url, { method: 'POST', headers, body: JSON.stringify(body) })).json()
  }
  const colleague = { username: service.directory.member(2).email, password: PASSWORD }
  const { token } = await post(`${backendUrl}/api/login`, colleague)
  const { id, ownerNumber, peerNumber } = service.history.items.find(
    ({ message }) => message === 'On our way',
  )!
  await post(`${historyUrl}/api/conversation_items/${id}/reactions`, { emoji: '👍' }, token)
  await sent.getByRole('button', { name: '👍 1' }).click()
  await sent.getByRole('button', { name: '👍 2', pressed: true }).waitFor()

  // What comes while the connection is down is there after it.
  service.sockets.history.lose()
  service.history.receiveSms({ ownerNumber, peerNumber, message: 'Anybody there?' })
  await page.getByRole('article').filter({ hasText: 'Anybody there?' }).waitFor()
  await page.getByRole('button', { name: 'Anybody there?' }).waitFor()

  // Links that are pasted into the address of the open page, one after the other.
  const listed = service.history.conversations.filter(one => one.ownerNumber === ownerNumber)
  for (const other of listed.slice(1, 3)) {
    await page.evaluate(id => {
      location.hash = `#${id}`
    }, other.id)
    await page.locator(`[data-conversation="${other.id}"][aria-current=true]`).waitFor()
  }
})
