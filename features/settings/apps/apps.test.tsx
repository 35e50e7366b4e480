import { MemoryRouter } from 'react-router'
import { beforeEach, expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { appBus } from '@/core/appBus'
import type { Profile, UserRole } from '@/core/services/records'
import { replaceTransport } from '@/core/services/serviceClients'
import { useAuthStore } from '@/core/session/session'
import { useSidebarStore } from '@/features/navigation/sidebarStore'
import { fakeWire, refuse } from '@/test/wire'
import { Toaster } from '@/ui/overlays/Toaster'
import { AppDetailPage } from './AppDetailPage'
import AppsCatalogPage from './AppsCatalogPage'

const mailbox = { id: 'm', status: 'active', syncStatus: 'ok' }

async function open(element: React.ReactNode, roles: UserRole[], answers: Record<string, unknown> = {}) {
  appBus.emit('auth:logout')
  replaceTransport(fakeWire(answers).adapter)
  useAuthStore.setState({ user: { id: 1, uuid: 'u1', roles } as Profile, isLoggedIn: true })
  await render(
    <MemoryRouter>
      {element}
      <Toaster />
    </MemoryRouter>,
  )
}

beforeEach(() => useSidebarStore.getState().reset())

it('sums up what the apps hold, and finds them by name, line and category', async () => {
  await open(<AppsCatalogPage />, ['ROLE_COMPANY_ADMIN'], {
    'GET /api/email_accounts': { member: [mailbox, { ...mailbox, id: 'n', syncStatus: 'failed' }] },
    'GET /api/sync/connections': refuse(500),
    'GET /api/agents': { items: [{ id: 'a' }, { id: 'b' }] },
  })
  const pill = page.getByRole('link', { name: '1 mailbox needs attention' })
  await expect.element(pill).toHaveAttribute('href', '/settings/email-accounts')
  await expect.element(page.getByText('2 agents')).toBeVisible()
  await expect.element(page.getByText('No account connected')).not.toBeInTheDocument()

  const search = page.getByRole('textbox', { name: 'Search apps' })
  const names = () =>
    page.getByRole('link', { name: /^(Email|Google Chat|Calendar|Tasks|Notes|Voice Agents|Desk Phones)$/ })
  await search.fill(' AI ')
  await expect
    .poll(() =>
      names()
        .elements()
        .map(link => link.textContent),
    )
    .toEqual(['Email', 'Voice Agents'])
  await search.fill('xyzzy')
  await expect.element(page.getByText('No apps match “xyzzy”.')).toBeVisible()
})

it('hides from a member what only administrators use', async () => {
  await open(<AppsCatalogPage />, ['ROLE_USER'])
  await expect.element(page.getByRole('link', { name: 'Tasks', exact: true })).toBeVisible()
  await expect.element(page.getByText('Voice Agents')).not.toBeInTheDocument()
  await expect.element(page.getByRole('tab', { name: 'Telephony' })).not.toBeInTheDocument()
})

it('takes an app out of the sidebar and, undone, puts it back in its place', async () => {
  await open(<AppDetailPage appId="tasks" />, ['ROLE_USER'])
  const before = useSidebarStore.getState().visibleIds
  await page.getByRole('button', { name: 'Remove' }).click()
  expect(useSidebarStore.getState().visibleIds).toEqual(before.filter(id => id !== 'tasks'))
  await expect.element(page.getByText('Not added')).toBeVisible()
  await page.getByRole('button', { name: 'Undo' }).click()
  await expect.element(page.getByRole('link', { name: 'Open Tasks' })).toBeVisible()
  expect(useSidebarStore.getState().visibleIds).toEqual(before)
})
