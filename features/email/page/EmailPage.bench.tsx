import { createMemoryRouter, RouterProvider } from 'react-router'
import { expect } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { appBus } from '@/core/appBus'
import { replaceTransport } from '@/core/services/serviceClients'
import { bench } from '@/test/bench'
import { fakeWire } from '@/test/wire'
import { EmailPage } from './EmailPage'

/** The rows that were drawn, told by whose number of messages was read. */
const drawn: number[] = []

async function showMail(count: number) {
  appBus.emit('auth:logout')
  const items = Array.from({ length: count }, (_, id) => {
    const thread = {
      ...{ threadId: `t${id}`, anchorEmailId: `m${id}`, accountId: 'a', subject: `Mail ${id}`, tags: [] },
      ...{ latestMessageAt: new Date(Date.now() - id * 60_000).toISOString(), unreadCount: 0, isRead: true },
      sender: 'Ann <ann@example.com>',
    }
    return Object.defineProperty(thread, 'messageCount', { enumerable: true, get: () => drawn.push(id) && 1 })
  })
  const opened = (id: number) => ({
    [`GET /api/inbox/emails/a/m${id}/thread`]: { messages: [{ id: `m${id}` }] },
  })
  replaceTransport(
    fakeWire({
      'GET /api/email_accounts': { member: [{ id: 'a', emailAddress: 'own@example.com' }] },
      'GET /api/inbox/emails/unread-count': { unreadCount: 0 },
      'GET /api/inbox/threads': { items },
      ...opened(1),
      ...opened(2),
    }).adapter,
  )
  const router = createMemoryRouter([{ path: '/email', element: <EmailPage /> }], {
    initialEntries: ['/email'],
  })
  await page.viewport(1300, 700)
  await render(
    <div style={{ display: 'flex', height: 700 }}>
      <RouterProvider router={router} />
    </div>,
  )
  await expect.element(page.getByText('Mail 1', { exact: true })).toBeVisible()
  return document.querySelector('[data-slot=mail-list]')!
}

const nextFrame = () => new Promise(requestAnimationFrame)

bench('rows drawn again while 1,000 mails are scrolled through', 0, async () => {
  const list = await showMail(1000)
  for (let turn = 0; turn < 100; turn++) {
    list.scrollTop = list.scrollHeight
    await nextFrame()
  }
  expect(new Set(drawn).size).toBe(1000)
  return drawn.length - 1000
})

bench('rows drawn again when one of 1,000 mails is opened after another', 2, async () => {
  await showMail(1000)
  const open = async (id: number) => {
    document.querySelector<HTMLElement>(`[data-mail=m${id}]`)!.click()
    await expect.element(page.getByRole('heading', { name: `Mail ${id}` })).toBeVisible()
    await expect.element(page.getByText('No message content available.')).toBeVisible()
    await nextFrame()
  }
  await open(1)
  drawn.length = 0
  await open(2)
  return drawn.length
})
