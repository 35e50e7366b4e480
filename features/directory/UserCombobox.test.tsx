import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import type { User } from '@/core/services/records'
import { NO_USER, UserCombobox } from './UserCombobox'

const members: User[] = [
  { id: 1, uuid: 'AA-1', email: 'ann@larkfield.example', firstName: 'Ann', sipExtension: '205' },
  { id: 2, uuid: 'bb-2', email: 'front.desk@larkfield.example' },
]

it.each([
  ['aa-1', 'Ann · 205'],
  ['BB-2', 'front.desk@larkfield.example'],
  [NO_USER, 'No parent'],
  ['cc-3', 'Unknown user'],
])('shows the value %s as %s', async (value, text) => {
  await render(
    <UserCombobox
      value={value}
      members={members}
      onChange={() => {}}
      ariaLabel="Parent"
      noneLabel="No parent"
    />,
  )
  await expect.element(page.getByRole('combobox', { name: 'Parent' })).toHaveTextContent(text)
})

it('finds a member by name, e-mail or extension, and nobody by their name', async () => {
  const onChange = vi.fn()
  await render(<UserCombobox value="bb-2" members={members} onChange={onChange} />)
  const button = page.getByRole('combobox', { name: 'User of this phone' })
  const search = page.getByPlaceholder('Search people…')
  const options = () =>
    page
      .getByRole('option')
      .elements()
      .map(option => option.textContent)
  await button.click()
  expect(options()).toEqual(['Nobody', 'Ann · 205', 'front.desk@larkfield.example'])
  for (const [text, found] of [
    ['desk', ['front.desk@larkfield.example']],
    ['ann 205', ['Ann · 205']],
    ['__nobody', ['Nobody']],
    ['zoe', []],
  ] as const) {
    await search.fill(text)
    await expect.poll(options).toEqual(found)
  }
  await expect.element(page.getByText('No one found.')).toBeVisible()
  await search.fill('ann')
  await page.getByRole('option', { name: 'Ann · 205' }).click()
  expect(onChange).toHaveBeenCalledWith('aa-1')
  await expect.element(search).not.toBeInTheDocument()
})
