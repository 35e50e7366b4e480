import { useState } from 'react'
import { flushSync } from 'react-dom'
import { beforeEach, expect, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { replaceTransport } from '@/core/services/serviceClients'
import type { ConversationItem } from '@/features/history/historyRecords'
import { toSentItem } from '@/features/texts/sendSms'
import { bench, timesAsLong } from '@/test/bench'
import { fakeWire } from '@/test/wire'
import { ConversationDetail } from './ConversationDetail'

/** The texts whose cards were drawn. */
const drawn = vi.hoisted(() => [] as string[])
vi.mock('@/ui/LinkifiedText', () => ({
  LinkifiedText({ text }: { text: string }) {
    drawn.push(text)
    return text
  },
}))

const OWN = '12025550101'
const PEER = '12025550111'

/** Newest first. */
const thread = (length: number, fields: Partial<ConversationItem> = {}): ConversationItem[] =>
  Array.from({ length }, (_, index) => ({
    ...toSentItem(OWN, PEER, `Text ${length - index}`),
    id: length - index,
    ...fields,
  }))

const detail = (items: ConversationItem[], peer = PEER) => (
  <div style={{ height: 600, display: 'flex' }}>
    <ConversationDetail ownerNumberOverride={OWN} peerNumberOverride={peer} externalItems={items} />
  </div>
)
const newest = (text: string) => expect.element(page.getByText(text, { exact: true })).toBeVisible()

beforeEach(() => replaceTransport(fakeWire({}).adapter))

bench('recordings asked for when a conversation with 100 of them opens', 10, async () => {
  const asked = vi.spyOn(window, 'fetch').mockResolvedValue(new Response())
  const call = { type: 'call', recordingType: 'recording', duration: 9, transcript: null } as const
  await render(detail(thread(100, call).map(item => ({ ...item, recordingPath: `${item.id}.wav` }))))
  await expect.poll(() => asked.mock.calls.length).toBeGreaterThan(2)
  await new Promise(resolve => setTimeout(resolve, 300))
  return asked.mock.calls.length
})

bench('cards drawn while 20 characters are typed', 0, async () => {
  await render(detail(thread(50)))
  await newest('Text 50')
  drawn.length = 0
  await userEvent.type(page.getByRole('textbox', { name: 'Message' }), 'twenty letters typed')
  return drawn.length
})

bench('cards drawn for one new item', 1, async () => {
  const [added, ...items] = thread(51)
  const { rerender } = await render(detail(items))
  await newest('Text 50')
  drawn.length = 0
  await rerender(detail([added!, ...items]))
  await newest('Text 51')
  return drawn.length
})

bench('rows in the document with 10,000 items', 40, async () => {
  const { container } = await render(detail(thread(10_000)))
  await newest('Text 10000')
  return container.querySelectorAll('article').length
})

/** Shows as many of the items as it is told to. */
function Reader({ items, start, tell }: { items: ConversationItem[]; start: number; tell: { to?: Tell } }) {
  const [count, setCount] = useState(start)
  tell.to = setCount
  return detail(items.slice(0, count), `${PEER}${start}`)
}
type Tell = (count: number) => void

bench('a further page below 5,000 items, against 100', 6, async () => {
  replaceTransport(fakeWire({ 'GET /api/notes': { member: [] } }).adapter)
  const readOn = async (start: number) => {
    const items = thread(start + 600)
    const tell: { to?: Tell } = {}
    await render(<Reader items={items} start={start} tell={tell} />)
    await newest(`Text ${start + 600}`)
    let count = start
    return () => {
      count += 30
      flushSync(() => tell.to!(count))
      document.body.getBoundingClientRect()
    }
  }
  return timesAsLong(await readOn(5000), await readOn(100), 15)
})

bench('typing below 1,000 items, against 10', 2, async () => {
  const typeBelow = async (length: number) => {
    const { container } = await render(detail(thread(length), `${PEER}${length}`))
    const box = container.querySelector('textarea')!
    return () => {
      for (let letter = 0; letter < 20; letter++) {
        box.focus()
        document.execCommand('insertText', false, 'a')
        box.getBoundingClientRect()
      }
    }
  }
  return timesAsLong(await typeBelow(1000), await typeBelow(10))
})
