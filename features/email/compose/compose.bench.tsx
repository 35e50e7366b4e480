import { Profiler } from 'react'
import { MemoryRouter } from 'react-router'
import { expect } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { replaceTransport } from '@/core/services/serviceClients'
import { bench } from '@/test/bench'
import { fakeWire } from '@/test/wire'
import { openEmailQuickCompose, useEmailComposeStore } from '../emailComposeStore'
import { EmailComposeLayer } from './EmailComposeLayer'

const quick = page.getByRole('dialog', { name: 'New Message' })

async function open() {
  const wire = fakeWire({
    'GET /api/email_accounts': { member: [{ id: 'own', emailAddress: 'own@example.com' }] },
    'GET /api/contacts': { member: [] },
  })
  replaceTransport(wire.adapter)
  let renders = 0
  await page.viewport(1280, 800)
  await render(
    <MemoryRouter>
      <Profiler id="compose" onRender={() => renders++}>
        <EmailComposeLayer />
      </Profiler>
    </MemoryRouter>,
  )
  openEmailQuickCompose()
  await expect.element(quick.getByLabelText('To:')).toHaveFocus()
  return { ...wire, renders: () => renders }
}

bench('contacts asked for while 50 letters are typed in a mail', 0, async () => {
  const wire = await open()
  await quick.getByLabelText('To:').fill('ann@example.com')
  await userEvent.type(quick.getByLabelText('Message'), 'Hello, '.repeat(7))
  useEmailComposeStore.getState().closeQuickCompose()
  return wire.lines().filter(line => line.includes('contacts')).length
})

bench('renders while the window for a mail is dragged 50 steps', 1, async () => {
  const { renders } = await open()
  const title = document.querySelector<HTMLElement>('[data-slot=floating-panel-title]')!
  const move = (type: string, at: number) =>
    title.dispatchEvent(
      new PointerEvent(type, { pointerId: 1, clientX: 400 + at, clientY: 100, bubbles: true, button: 0 }),
    )
  title.setPointerCapture = () => {}
  title.releasePointerCapture = () => {}
  const before = renders()
  move('pointerdown', 0)
  for (let step = 1; step <= 50; step++) {
    move('pointermove', step)
    await new Promise(requestAnimationFrame)
  }
  move('pointerup', 50)
  await new Promise(requestAnimationFrame)
  return renders() - before
})
