import { createMemoryRouter, Link, Outlet, RouterProvider } from 'react-router'
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { usePendingPath } from './usePendingPath'

function Frame() {
  const { shownPath, setPendingPath } = usePendingPath()
  return (
    <>
      <Link to="/notes" onClick={() => setPendingPath('/notes')}>
        Notes
      </Link>
      <output>{shownPath}</output>
      <Outlet />
    </>
  )
}

it('shows the clicked destination while its page loads, and the old one after the way back', async () => {
  const { promise: loaded, resolve: finishLoading } = Promise.withResolvers<object>()
  const router = createMemoryRouter(
    [
      {
        element: <Frame />,
        children: [
          { path: '/calls', element: null },
          { path: '/notes', lazy: () => loaded },
        ],
      },
    ],
    { initialEntries: ['/calls'] },
  )
  await render(<RouterProvider router={router} />)
  const shown = page.getByRole('status')
  await page.getByRole('link', { name: 'Notes' }).click()
  await expect.element(shown).toHaveTextContent('/notes')
  expect(router.state.location.pathname).toBe('/calls')

  finishLoading({ element: null })
  await expect.poll(() => router.state.location.pathname).toBe('/notes')
  await router.navigate(-1)
  await expect.element(shown).toHaveTextContent('/calls')
})
