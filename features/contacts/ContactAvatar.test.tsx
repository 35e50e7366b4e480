import { expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { PhonePeerAvatar } from './ContactAvatar'
import type { ApiContact } from './contactRecords'
import { useContactsStore } from './contactsStore'

it('shows a caller known only by number as a person, and by name once the contacts are there', async () => {
  const { container } = await render(
    <PhonePeerAvatar peerNumber="14155550164" ownerNumber="14155550110" name="+1 (415) 555-0164" />,
  )
  const fallback = container.querySelector<HTMLElement>('[data-slot=avatar-fallback]')!
  expect(fallback.textContent).toBe('')
  expect(fallback.querySelector('svg')).not.toBeNull()

  const ruth = { id: 7, firstName: 'Ruth', lastName: 'Alder', avatar: null } as ApiContact
  useContactsStore.setState({ groupedContacts: { '14155550110': { '14155550164': ruth } } })
  await expect.poll(() => fallback.textContent).toBe('RA')
})
