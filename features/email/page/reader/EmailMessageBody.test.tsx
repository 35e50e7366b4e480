import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import type { InboxEmail } from '../../emailRecords'
import { EmailMessageBody } from './EmailMessageBody'

it.each([
  ['text', { bodyText: 'Line\n'.repeat(24_000) }],
  ['HTML', { bodyHtml: `<div>${'<p>Line</p>'.repeat(5000)}</div><img src="data:,${'x'.repeat(1e6)}">` }],
])('draws a very long %s in parts, and stays where it is read', async (_, mail) => {
  const { container } = await render(
    <div style={{ height: 300, overflow: 'auto' }}>
      <EmailMessageBody {...(mail as InboxEmail)} />
    </div>,
  )
  const box = container.firstElementChild!
  const more = page.getByRole('button', { name: 'Show more' })
  await expect.element(more).toBeInTheDocument()
  box.scrollTop = 1e6
  const { scrollTop, scrollHeight } = box
  await more.click()
  await expect.element(more).not.toBeInTheDocument()
  expect(box.scrollHeight).toBeGreaterThan(scrollHeight)
  // The button above its end has gone.
  expect(box.scrollTop).toBeGreaterThan(scrollTop - 50)
})
