import { expect, it } from 'vitest'
import { addToCalendarFrom, useNewEventStore } from './newEventStore'

const peer = { displayName: 'Ann Li', peerNumber: '12025550123' }
const phone = '(202) 555-0123'

it.each([
  [{ contact: null, note: ' Call back \n' }, `Call back\nPhone: ${phone}`, undefined],
  [{ contact: null, note: ' ' }, `Phone: ${phone}`, undefined],
  [{ contact: { id: 4, name: '', avatar: null } }, '', { id: 4, name: 'Ann Li', phone }],
  [
    { contact: { id: 4, name: 'Ann', avatar: '/4.png' }, note: 'Lunch' },
    'Lunch',
    { id: 4, name: 'Ann', phone, avatar: '/4.png' },
  ],
])('opens an event for %o', (source, description, contact) => {
  addToCalendarFrom({ ...peer, ...source })
  expect(useNewEventStore.getState()).toMatchObject({ isOpen: true })
  expect(useNewEventStore.getState().prefill).toEqual({
    title: 'Ann Li',
    description,
    ...(contact && { contact }),
  })
})
