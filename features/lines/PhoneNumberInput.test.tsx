import { useState } from 'react'
import { expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { PhoneNumberInput } from './PhoneNumberInput'

function Field({ start = '' }) {
  const [number, setNumber] = useState(start)
  return (
    <>
      <PhoneNumberInput value={number} onChange={setNumber} />
      <output>{number}</output>
    </>
  )
}

async function open(start: string, caret: number) {
  const screen = await render(<Field start={start} />)
  const field = screen.getByPlaceholder('Enter phone number')
  await userEvent.click(field)
  const input = field.element() as HTMLInputElement
  input.setSelectionRange(caret, caret)
  return {
    given: () => screen.getByRole('status').element().textContent,
    shown: () => `${input.value.slice(0, input.selectionStart!)}|${input.value.slice(input.selectionStart!)}`,
  }
}

it.each([
  // started with, caret, keys, shown with the caret as "|", given
  ['', 0, '4155550100', '(415) 555-0100|', '4155550100'],
  ['415555010', 3, '9', '(419|) 555-5010', '4195555010'],
  ['4155550100', 4, '{Backspace}', '(41|5) 550-100', '415550100'],
  ['4155550100', 2, 'x', '(4|15) 555-0100', '4155550100'],
  ['4155550100', 0, '+', '+|41 55 550 10 0', '+4155550100'],
  ['', 0, '+4', '+4|', '+4'],
])('%j with %i and %j reads %j', async (start, caret, keys, shown, given) => {
  const field = await open(start, caret)
  await userEvent.keyboard(keys)
  await expect.poll(field.shown).toBe(shown)
  expect(field.given()).toBe(given)
})

it('keeps the caret behind what was pasted in the middle', async () => {
  const field = await open('4155', 4)
  document.execCommand('insertText', false, '20-25')
  await expect.poll(field.shown).toBe('(415) 202-5|5')
})
