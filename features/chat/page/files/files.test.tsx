import { beforeEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { replaceTransport } from '@/core/services/serviceClients'
import { fakeWire, refuse } from '@/test/wire'
import { attachmentUrl, downloadAttachment } from '../../attachmentFiles'
import { MessageAttachmentGroup } from './MessageAttachmentGroup'

const toasts = vi.hoisted(() => [] as string[])
vi.mock('sonner', () => ({ toast: { error: (text: string) => toasts.push(text) } }))

const file = (name: string) => ({ url: `/api/messages/media/1/${name}`, name })
const group = (...attachments: { url: string; name: string; captions?: string }[]) => (
  <MessageAttachmentGroup
    attachments={attachments}
    senderName="Ann Lee"
    sentAt="2026-12-23T15:05:00"
    variant="compact"
    onForward={() => {}}
  />
)
const serve = (answers: Record<string, unknown>) => replaceTransport(fakeWire(answers).adapter)
const viewer = page.getByRole('dialog')

beforeEach(() => {
  toasts.length = 0
  serve({})
})

it('opens the files of a message in their order, round and round', async () => {
  await render(group(file('list.txt'), file('a.png'), { ...file('b.png'), captions: 'Look' }))
  await page.getByRole('button', { name: 'Open b.png' }).click()
  await expect.element(page.getByTestId('attachment-group-counter')).toHaveTextContent('2 / 3')
  await expect.element(viewer.getByText('Dec 23, 2026 at 03:05 PM')).toBeVisible()
  await userEvent.keyboard('{ArrowRight}{ArrowRight}')
  await expect.element(page.getByTestId('attachment-group-counter')).toHaveTextContent('1 / 3')
  await userEvent.keyboard('{Escape}')
  await expect.element(viewer).not.toBeInTheDocument()
})

it('shows a tile for a picture that does not load', async () => {
  await render(group(file('gone.png')))
  await expect.element(page.getByRole('button', { name: 'Download' })).toBeVisible()
  expect(document.querySelector('img')).toBeNull()
})

it('frames a PDF as what it was fetched, and says when a document cannot be read', async () => {
  const bytes = new Blob(['<script>parent.ran = true</script>'], { type: 'text/html' })
  serve({
    [`GET ${attachmentUrl(file('a.pdf').url)}`]: bytes,
    [`GET ${attachmentUrl(file('b.doc').url)}`]: bytes,
  })
  await render(group(file('a.pdf'), file('b.doc')))
  await page.getByRole('button', { name: 'a.pdf' }).click()
  await expect.poll(() => document.querySelector('iframe')?.src).toMatch(/^blob:/)
  const framed = await fetch(document.querySelector('iframe')!.src)
  expect(framed.headers.get('Content-Type')).toBe('application/pdf')
  // The document closes first, then what lies below it.
  await userEvent.keyboard('{Escape}')
  await expect.element(page.getByTestId('attachment-group-counter')).toBeVisible()
  await userEvent.keyboard('{ArrowRight}')
  await viewer.getByRole('button', { name: 'Open file' }).click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('Nu s-a putut încărca documentul.')
})

it.each([
  ['/api/messages/media/1/a.txt', true],
  ['https://elsewhere.example/a.txt', true],
  ['javascript:alert(1)', false],
  ['file:///etc/passwd', false],
])('opens %s in place of a download that failed: %s', async (url, opens) => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  serve({ [`GET ${attachmentUrl(url)}`]: refuse(404) })
  await downloadAttachment({ url, name: 'a.txt' })
  expect(open.mock.calls.map(([address]) => address)).toEqual(opens ? [attachmentUrl(url)] : [])
  expect(toasts).toEqual(opens ? [] : ['Could not open a.txt.'])
  open.mockRestore()
})

it('zooms between a quarter and five times, and begins anew', async () => {
  await render(group({ url: `${location.origin}/app/pages/public/icon.svg`, name: 'icon.svg' }))
  const open = () => page.getByRole('button', { name: 'Open icon.svg' }).click()
  const factor = viewer.getByRole('button', { name: 'Reset zoom' })
  await open()
  await userEvent.keyboard('++++')
  await expect.element(factor).toHaveTextContent('200%')
  await userEvent.keyboard('+'.repeat(20))
  await expect.element(factor).toHaveTextContent('500%')
  // However large the picture is, its buttons stay within reach.
  await factor.click()
  await expect.element(factor).toHaveTextContent('100%')
  for (let turn = 0; turn < 20; turn++) {
    viewer.element().dispatchEvent(new WheelEvent('wheel', { deltaY: 100, bubbles: true }))
  }
  await expect.element(factor).toHaveTextContent('25%')
  await expect.element(viewer.getByRole('button', { name: 'Zoom out' })).toBeDisabled()
  await userEvent.keyboard('{Escape}')
  await open()
  await expect.element(factor).toHaveTextContent('100%')
})
