import { beforeEach, expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { appBus } from '@/core/appBus'
import { replaceTransport } from '@/core/services/serviceClients'
import type { ApiContact } from '@/features/contacts/contactRecords'
import { useContactsStore } from '@/features/contacts/contactsStore'
import { fakeWire } from '@/test/wire'
import { ContactPanel } from './ContactPanel'

const numbers = { ownerNumber: '12025550101', peerNumber: '14155550111' }

function book(firstName: string) {
  const phoneNumbers = [{ id: 1, phoneNumber: numbers.peerNumber }]
  return { company: { [numbers.peerNumber]: { id: 1, firstName, phoneNumbers } as ApiContact } }
}

beforeEach(() => {
  replaceTransport(fakeWire({ 'GET /api/tags': { member: [] } }).adapter)
  appBus.emit('auth:logout')
})

it('keeps what is typed when the contacts are read again', async () => {
  useContactsStore.setState({ groupedContacts: book('Ann') })
  await render(<ContactPanel {...numbers} />)
  await page.getByText('Add company').click()
  await userEvent.keyboard('Kiteb')
  useContactsStore.setState({ groupedContacts: book('Anna') })
  await expect.element(page.getByText('Anna')).toBeVisible()
  await expect.element(page.getByRole('textbox', { name: 'company' })).toHaveValue('Kiteb')
})

it('turns into the contact once the number has one', async () => {
  await render(<ContactPanel {...numbers} />)
  await expect.element(page.getByRole('textbox', { name: 'Phone' })).toHaveValue('(415) 555-0111')
  useContactsStore.setState({ groupedContacts: book('Ann') })
  await expect.element(page.getByText('Delete Contact')).toBeVisible()
})

it('forgets a change that was given up', async () => {
  useContactsStore.setState({ groupedContacts: book('Ann') })
  await render(<ContactPanel {...numbers} />)
  await page.getByRole('button', { name: 'Ann' }).click()
  await page.getByRole('textbox', { name: 'First name' }).fill('Bob')
  await userEvent.keyboard('{Escape}')
  await page.getByRole('button', { name: 'Ann' }).click()
  await expect.element(page.getByRole('textbox', { name: 'First name' })).toHaveValue('Ann')
})
