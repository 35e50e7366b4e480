import { useState } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { ErrorBoundary } from './ErrorBoundary'

let isBroken = true
function Section() {
  if (isBroken) throw new Error('no section')
  return <p>The section</p>
}

function Field() {
  const [typed, setTyped] = useState('')
  return <input aria-label="Subject" value={typed} onChange={event => setTyped(event.target.value)} />
}

beforeEach(() => {
  isBroken = true
  vi.spyOn(console, 'error').mockImplementation(() => {})
})
afterEach(() => vi.restoreAllMocks())

it.each([
  ['email editor', 'The email editor section failed to load.'],
  [undefined, 'This section failed to load.'],
])('replaces the section %s alone, and draws it afresh on "Try again"', async (name, notice) => {
  const onReset = vi.fn()
  await render(
    <>
      <Field />
      <ErrorBoundary name={name} variant="inline" onReset={onReset}>
        <Section />
      </ErrorBoundary>
    </>,
  )
  await page.getByLabelText('Subject').fill('Offer')
  await expect.element(page.getByText(notice)).toBeVisible()

  await page.getByRole('button', { name: 'Try again' }).click()
  await expect.element(page.getByText(notice)).toBeVisible()
  isBroken = false
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect.element(page.getByText('The section')).toBeVisible()
  await expect.element(page.getByLabelText('Subject')).toHaveValue('Offer')
  expect(onReset).toHaveBeenCalledTimes(2)
})

it('offers to refresh the app when a whole page failed', async () => {
  await render(
    <ErrorBoundary>
      <Section />
    </ErrorBoundary>,
  )
  await expect.element(page.getByText('Something went wrong. Try again, or refresh the app.')).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'Refresh app' })).toBeVisible()
})

it('shows the fallback whatever the variant', async () => {
  await render(
    <ErrorBoundary variant="silent" fallback={error => <p>{(error as Error).message}</p>}>
      <Section />
    </ErrorBoundary>,
  )
  await expect.element(page.getByText('no section')).toBeVisible()
})
