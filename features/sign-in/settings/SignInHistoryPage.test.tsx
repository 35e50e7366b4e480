import { createMemoryRouter, RouterProvider } from 'react-router'
import { beforeEach, expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { replaceTransport } from '@/core/services/serviceClients'
import { useAuthStore } from '@/core/session/session'
import { useMembersStore } from '@/features/directory/membersStore'
import { fakeWire, heldAnswers, refuse } from '@/test/wire'
import { PageShown } from '@/ui/pageShown'
import { LoginHistoryList } from './LoginHistoryList'
import { loginHistoryApi } from './loginHistoryClient'
import SignInHistoryPage from './SignInHistoryPage'

const ann = { id: 7, uuid: 'ann', email: 'ann@example.com', firstName: 'Ann', lastName: 'Archer' }
const bob = { id: 8, uuid: 'bob', email: 'bob@example.com' }
const list = 'GET /api/companies/5/login_history'

const attempt = (id: number, more: object = {}) => ({
  id,
  createdAt: '2026-03-05T09:41:00Z',
  status: 'success',
  device: `Device ${id}`,
  email: 'ann@example.com',
  ...more,
})

async function open(query: string, answer: unknown) {
  const wire = fakeWire({ 'GET /api/users': [ann, bob], [list]: answer })
  replaceTransport(wire.adapter)
  const company = { id: 5, uuid: 'company', name: 'Larkfield' }
  useAuthStore.getState().login({ ...ann, companies: [company] }, 'access')
  const path = '/settings/sign-in-history'
  const router = createMemoryRouter([{ path, Component: SignInHistoryPage }], {
    initialEntries: [path + query],
  })
  const screen = await render(<RouterProvider router={router} />)
  return {
    screen,
    rows: () =>
      screen
        .getByRole('listitem')
        .elements()
        .map(row => row.textContent),
    asked: () => wire.sent.filter(({ line }) => line === list).map(({ config }) => config.params),
    address: () => router.state.location.pathname + router.state.location.search,
  }
}

beforeEach(() => useMembersStore.getState().reset())

it('tells of each sign-in how it was made and how it went', async () => {
  const { screen, rows } = await open('?user=0&status=odd', {
    member: [
      attempt(1, {
        userFullName: ' Ann Archer ',
        method: 'password',
        twoFactorMethod: 'recovery',
        ip: '203.0.113.7',
      }),
      attempt(2, { status: 'failed', failureReason: 'new_device_refused', device: null }),
      attempt(3, { status: 'failed', method: 'carrier-pigeon', createdAt: 'soon' }),
    ],
  })
  await expect
    .poll(rows)
    .toEqual([
      expect.stringMatching(/^Ann Archer · Device 1Password · Recovery code · 203\.0\.113\.7Mar.*Signed in$/),
      expect.stringMatching(/^ann@example\.com · Unknown deviceMar.*New device refused$/),
      'ann@example.com · Device 3—Failed',
    ])
  expect(screen.getByRole('button', { name: 'Show more' }).query()).toBeNull()
})

it('keeps its filters in the address, and drops a page of those that were changed', async () => {
  const answers = heldAnswers()
  const { screen, rows, asked, address } = await open('?user=7', answers.hold)
  const [first] = await answers.waiting(1)
  first!.answer({ member: [attempt(2)], view: { next: 'more' } })
  await expect.element(screen.getByRole('combobox', { name: 'Member' })).toHaveTextContent('Ann Archer')
  await expect.poll(rows).toEqual([expect.stringMatching(/^Device 2/)])

  await screen.getByRole('button', { name: 'Show more' }).click()
  await screen.getByRole('radio', { name: 'Failed' }).click()
  expect(address()).toBe('/settings/sign-in-history?user=7&status=failed')
  const [, more, failed] = await answers.waiting(3)
  failed!.answer({ member: [] })
  await expect.element(screen.getByText('No failed sign-ins.')).toBeVisible()
  more!.answer({ member: [attempt(1)] })
  await screen.getByRole('radio', { name: 'All' }).click()
  expect(address()).toBe('/settings/sign-in-history?user=7')
  const [, , , all] = await answers.waiting(4)
  all!.answer({ member: [attempt(9)] })
  await expect.poll(rows).toEqual([expect.stringMatching(/^Device 9/)])
  expect(asked()).toMatchObject([
    { page: 1, user: 7 },
    { page: 2 },
    { page: 1, status: 'failed' },
    { page: 1 },
  ])
})

it('keeps what is shown when a later page fails, and says why the first is missing', async () => {
  const answers = [
    refuse(403),
    { member: [attempt(2)], view: { next: 'more' } },
    refuse(500),
    { member: [attempt(2), attempt(1)] },
  ]
  const { screen, rows } = await open('', () => answers.shift())
  const failure = screen.getByText('Could not load sign-in history.')
  await expect.element(failure).toBeVisible()
  await screen.getByRole('button', { name: 'Try again' }).click()
  await screen.getByRole('button', { name: 'Show more' }).click()
  await expect.element(failure).toBeVisible()
  expect(rows()).toHaveLength(1)
  await screen.getByRole('button', { name: 'Show more' }).click()
  await expect.poll(rows).toHaveLength(2)
})

it('shows the latest sign-ins when the page comes back from behind another one', async () => {
  replaceTransport(fakeWire({ 'GET /api/me/login_history': () => ({ member: newest }) }).adapter)
  const page = (isShown: boolean) => (
    <PageShown value={isShown}>
      <LoginHistoryList load={() => loginHistoryApi.mine()} />
    </PageShown>
  )
  let newest = [attempt(1)]
  const screen = await render(page(true))
  await expect.element(screen.getByText('Device 1')).toBeVisible()
  await screen.rerender(page(false))
  newest = [attempt(2), attempt(1)]
  await screen.rerender(page(true))
  await expect.element(screen.getByText('Device 2')).toBeVisible()
})
