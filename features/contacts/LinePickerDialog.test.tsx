import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import type { PhoneLine } from '@/features/lines/ownLinesStore'
import { LinePickerDialog } from './LinePickerDialog'
import { pickLine } from './lineChoice'

const line = (id: number, name: string, company: string) =>
  ({ id, name, company, number: `1202555010${id}` }) as PhoneLine
const lines = [
  line(1, 'Support', 'Northfold'),
  line(2, 'Sales', 'Northfold'),
  line(3, 'Office', 'Kitebridge'),
]

const dialog = page.getByRole('dialog', { name: 'Choose a line' })

it('gives the line that the user picks, and none for a question that another one replaced', async () => {
  await render(<LinePickerDialog />)
  const replaced = pickLine(lines.slice(0, 1))
  const picked = pickLine(lines)
  expect(await replaced).toBeUndefined()
  await expect.element(dialog.getByText('Kitebridge')).toBeVisible()
  await dialog.getByRole('button', { name: 'Sales (202) 555-0102' }).click()
  expect(await picked).toBe(lines[1])
  await expect.element(dialog).not.toBeInTheDocument()
})

it('gives none on Escape', async () => {
  await render(<LinePickerDialog />)
  const picked = pickLine(lines)
  await expect.element(dialog).toBeVisible()
  await userEvent.keyboard('{Escape}')
  expect(await picked).toBeUndefined()
})
