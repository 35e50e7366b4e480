import { createMemoryRouter, RouterProvider } from 'react-router'
import { expect } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { appBus } from '@/core/appBus'
import { replaceTransport } from '@/core/services/serviceClients'
import type { ApiContact } from '@/features/contacts/contactRecords'
import { useContactsStore } from '@/features/contacts/contactsStore'
import type { ActiveCall } from '@/features/softphone/activeCall'
import { useActiveCallsStore } from '@/features/softphone/activeCallsStore'
import { bench } from '@/test/bench'
import { fakeWire } from '@/test/wire'
import { CallsPage } from './CallsPage'

const OWN = '12025550101'
const ROW_HEIGHT = 60
const peerOf = (id: number) => String(14_155_550_000 + id)

/** The rows that were drawn, told by whose name was read. */
const drawn = new Set<number>()

function addressBook(size: number) {
  const contacts = Array.from({ length: size }, (_, id) => {
    const contact = { id, firstName: `Ann ${id}` }
    Object.defineProperty(contact, 'lastName', { get: () => void drawn.add(id) })
    return [peerOf(id), contact as ApiContact]
  })
  return { company: Object.fromEntries(contacts) }
}

async function showCalls(count: number) {
  appBus.emit('auth:logout')
  const member = Array.from({ length: count }, (_, index) => ({
    id: count - index,
    type: 'call',
    ownerNumber: OWN,
    peerNumber: peerOf(index),
    direction: 'inbound',
    duration: 60,
    createdAt: new Date(Date.UTC(2026, 1, 1) - index * 60_000).toISOString(),
  }))
  replaceTransport(
    fakeWire({
      'GET /api/conversation_items': ({ params }: { params: object }) => ({
        member: 'id[lt]' in params ? [] : member,
      }),
      'GET /api/conversations': { member: [] },
    }).adapter,
  )
  useContactsStore.setState({ groupedContacts: addressBook(100) })
  const router = createMemoryRouter([{ path: '/calls', element: <CallsPage /> }], {
    initialEntries: ['/calls'],
  })
  await page.viewport(1300, 700)
  await render(
    <div style={{ display: 'flex', height: 700 }}>
      <RouterProvider router={router} />
    </div>,
  )
  await expect.element(page.getByText('Ann 5', { exact: true })).toBeVisible()
  return document.querySelector('[data-slot=calls-list]')!
}

bench('rows drawn beyond the visible ones, of 10,000 calls', 10, async () => {
  const list = await showCalls(10_000)
  list.scrollTop = 5000 * ROW_HEIGHT
  await expect.poll(() => document.querySelector('[data-call="5000"]')).not.toBeNull()
  const { top, bottom } = list.getBoundingClientRect()
  const rows = [...document.querySelectorAll('[data-call]')].map(row => row.getBoundingClientRect())
  return rows.filter(row => row.bottom <= top || row.top >= bottom).length
})

bench('rows redrawn by the timer of a call', 1, async () => {
  await showCalls(1000)
  const call = { id: 'a', state: 'active', remoteNumber: peerOf(3), localNumber: OWN, startTime: new Date() }
  useActiveCallsStore.setState({ calls: [call as ActiveCall] })
  await expect.element(page.getByText('In Call 00:01')).toBeVisible()
  drawn.clear()
  await expect.element(page.getByText('In Call 00:03')).toBeVisible()
  return drawn.size
})

bench('scrolling through 1,000 calls with 10,000 contacts, against 100', 2, async () => {
  const list = await showCalls(1000)

  /** The quickest of several turns; each scroll event draws its rows before it returns. */
  async function scrollWith(contacts: number): Promise<number> {
    useContactsStore.setState({ groupedContacts: addressBook(contacts) })
    let quickest = Number.POSITIVE_INFINITY
    for (let turn = 0; turn < 3; turn++) {
      drawn.clear()
      let spent = 0
      for (let row = 0; row <= 1000; row += 10) {
        list.scrollTop = row * ROW_HEIGHT
        const start = performance.now()
        list.dispatchEvent(new Event('scroll'))
        spent += performance.now() - start
        if (row % 100 === 0) await new Promise(requestAnimationFrame)
      }
      if (contacts === 10_000) expect(drawn.size).toBeGreaterThan(900)
      quickest = Math.min(quickest, spent)
    }
    return quickest
  }
  const few = await scrollWith(100)
  return (await scrollWith(10_000)) / few
})
