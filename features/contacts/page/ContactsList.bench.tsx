import { createMemoryRouter, RouterProvider } from 'react-router'
import { expect } from 'vitest'
import { render } from 'vitest-browser-react'
import { replaceTransport } from '@/core/services/serviceClients'
import { bench } from '@/test/bench'
import { fakeWire } from '@/test/wire'
import { ContactsList } from './ContactsList'

const CONTACTS = 10_000

bench(`rows beyond the visible ones, in a list of ${CONTACTS} contacts`, 10, async () => {
  const member = Array.from({ length: CONTACTS }, (_, id) => ({ id: id + 1, firstName: `Ann ${id}` }))
  replaceTransport(fakeWire({ 'GET /api/contacts': { member }, 'GET /api/tags': [] }).adapter)
  const router = createMemoryRouter([{ path: '/', element: <ContactsList /> }])
  await render(
    <div style={{ display: 'flex', width: 1000, height: 700 }}>
      <RouterProvider router={router} />
    </div>,
  )
  const scroller = document.querySelector('[data-slot=contacts-list]')!
  await expect.poll(() => scroller.scrollHeight).toBeGreaterThan(CONTACTS * 40)
  scroller.scrollTop = scroller.scrollHeight / 2
  await expect.poll(() => scroller.querySelector('[data-contact]')?.textContent).not.toContain('Ann 0')

  const frame = scroller.getBoundingClientRect()
  const rows = [...scroller.querySelectorAll('[data-contact]')].map(row => row.getBoundingClientRect())
  const isVisible = ({ top, bottom }: DOMRect) => bottom > frame.top && top < frame.bottom
  return rows.filter(row => !isVisible(row)).length
})
