import { use } from 'react'
import { createMemoryRouter, RouterProvider } from 'react-router'
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { useIsLeaving } from './useIsLeaving'

let isLeaving = () => false
function Inbox() {
  isLeaving = useIsLeaving()
  return 'Inbox'
}

const drawn = Promise.withResolvers<string>()
function Notes() {
  return use(drawn.promise)
}

it('knows that the next page was asked for, while its code loads and while it is drawn', async () => {
  const code = Promise.withResolvers<object>()
  const router = createMemoryRouter(
    [
      { path: '/inbox', element: <Inbox /> },
      { path: '/notes', lazy: () => code.promise },
    ],
    { initialEntries: ['/inbox'] },
  )
  await render(<RouterProvider router={router} />)
  await expect.element(page.getByText('Inbox')).toBeVisible()
  expect(isLeaving()).toBe(false)
  await router.navigate('/inbox#42')
  expect(isLeaving()).toBe(false)

  const arrived = router.navigate('/notes')
  expect(isLeaving()).toBe(true)
  code.resolve({ element: <Notes /> })
  await arrived
  await expect.element(page.getByText('Inbox')).toBeVisible()
  expect(isLeaving()).toBe(true)

  drawn.resolve('Notes')
  await expect.element(page.getByText('Notes')).toBeVisible()
})
