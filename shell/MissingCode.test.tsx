import { Fragment } from 'react'
import { createMemoryRouter, Link, Outlet, RouterProvider } from 'react-router'
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { MissingCode } from './MissingCode'

it('leaves the frame alone when the code of a page does not come, and asks for it again', async () => {
  let isThere = false
  const notes = {
    path: '/notes',
    HydrateFallback: Fragment,
    errorElement: <MissingCode />,
    async lazy() {
      if (!isThere) throw new Error('not there')
      return { element: <h1>All notes</h1> }
    },
  }
  const frame = (
    <>
      <input aria-label="Phone number" />
      <Link to="/notes#1">Notes</Link>
      <Outlet />
    </>
  )
  const router = createMemoryRouter([{ element: frame, children: [{ index: true, element: null }, notes] }])
  await render(<RouterProvider router={router} />)
  await page.getByLabelText('Phone number').fill('205')
  await page.getByRole('link', { name: 'Notes' }).click()
  const retry = page.getByRole('button', { name: 'Try again' })
  await retry.click()
  await expect.element(retry).toBeVisible()

  isThere = true
  await retry.click()
  await expect.element(page.getByRole('heading', { name: 'All notes' })).toBeVisible()
  await expect.element(page.getByLabelText('Phone number')).toHaveValue('205')
})
