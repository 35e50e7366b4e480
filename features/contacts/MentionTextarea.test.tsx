import { useState } from 'react'
import { beforeEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import type { ApiContact } from './contactRecords'
import { useContactsStore } from './contactsStore'
import { MentionTextarea } from './MentionTextarea'

const contact = (id: number, firstName: string, lastName: string) =>
  ({ id, firstName, lastName }) as ApiContact
const onKeyDown = vi.fn()
const box = page.getByRole('textbox')

function Box({ text = '' }) {
  const [value, setValue] = useState(text)
  return <MentionTextarea value={value} onChange={setValue} onKeyDown={({ key }) => onKeyDown(key)} />
}

beforeEach(() => {
  onKeyDown.mockClear()
  const ann = contact(1, 'Ann', 'Marsh')
  useContactsStore.setState({
    groupedContacts: {
      company: { 1: ann, 2: ann, 3: contact(2, 'Ben', 'Okafor') },
      '1202': { 4: contact(3, 'Zoë', 'Hahn') },
    },
  })
})

it('replaces exactly the typed letters by the whole name', async () => {
  await render(<Box text="Ask  about it" />)
  await userEvent.click(box)
  await userEvent.keyboard('{Home}{ArrowRight>4/}@')
  await expect.element(page.getByRole('option')).toHaveLength(3)
  await userEvent.keyboard('be')
  await page.getByRole('option', { name: 'Ben Okafor' }).click()
  await userEvent.keyboard('!')
  await expect.element(box).toHaveValue('Ask @Ben Okafor ! about it')
  await expect.element(page.getByRole('listbox')).not.toBeInTheDocument()
})

it('takes only the keys that the list needs', async () => {
  await render(<Box />)
  await userEvent.click(box)
  await userEvent.keyboard('@zo{Enter}')
  expect(onKeyDown).toHaveBeenLastCalledWith('Enter')
  await userEvent.clear(box)
  await userEvent.keyboard('@{Escape}')
  await expect.element(page.getByRole('listbox')).not.toBeInTheDocument()
  expect(onKeyDown).not.toHaveBeenCalledWith('Escape')
  await userEvent.clear(box)
  await userEvent.keyboard('@{ArrowDown}{ArrowDown}{Enter}')
  await expect.element(box).toHaveValue('@Ben Okafor ')
})

it('says so when there is nobody', async () => {
  useContactsStore.setState({ groupedContacts: {} })
  await render(<Box />)
  await userEvent.click(box)
  await userEvent.keyboard('@')
  await expect.element(page.getByText('No users found.')).toBeVisible()
  await userEvent.keyboard(' ')
  await expect.element(page.getByText('No users found.')).not.toBeInTheDocument()
})
