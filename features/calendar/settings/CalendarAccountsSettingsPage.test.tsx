import { beforeEach, expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { appBus } from '@/core/appBus'
import { replaceTransport } from '@/core/services/serviceClients'
import { useAuthStore } from '@/core/session/session'
import { fakeWire, refuse } from '@/test/wire'
import { Toaster } from '@/ui/overlays/Toaster'
import { PageShown } from '@/ui/pageShown'
import CalendarAccountsSettingsPage from './CalendarAccountsSettingsPage'

const known = {
  'GET /api/calendars': { items: [{ id: 'own', name: 'Own', primary: true, timeZone: 'UTC' }] },
  'GET /api/sync/connections': { items: [{ id: 'g', provider: 'google' }] },
}

function serve(answers: Record<string, unknown> = {}) {
  const wire = fakeWire({ ...known, ...answers })
  replaceTransport(wire.adapter)
  return wire
}
const shown = (isShown: boolean) => (
  <PageShown value={isShown}>
    <CalendarAccountsSettingsPage />
    <Toaster />
  </PageShown>
)
const button = (name: string) => page.getByRole('button', { name, exact: true })
const comeBack = () => window.dispatchEvent(new Event('focus'))

beforeEach(() => {
  appBus.emit('auth:logout')
  useAuthStore.setState({ isLoggedIn: true })
})

it('keeps both lists when they cannot be loaded again, and reads nothing while hidden', async () => {
  const first = serve()
  const { rerender } = await render(shown(true))
  await expect.element(page.getByText('Google account', { exact: true })).toBeVisible()
  await expect.element(page.getByText('Google · reconnect to show the email')).toBeVisible()

  await rerender(shown(false))
  const before = first.sent.length
  comeBack()
  expect(first.sent).toHaveLength(before)

  await rerender(shown(true))
  serve({ 'GET /api/sync/connections': refuse(503, { detail: 'Out of order' }) })
  comeBack()
  await expect.element(page.getByRole('alert').getByText('Out of order')).toBeVisible()
  await expect.element(page.getByText('Google account', { exact: true })).toBeVisible()
  await expect.element(page.getByText('Primary')).toBeVisible()
})

it('disconnects an account only after it was asked', async () => {
  const wire = serve({ 'DELETE /api/sync/connections/g': {} })
  await render(shown(true))
  await button('Disconnect').click()
  const question = page.getByRole('dialog', { name: 'Disconnect Google?' })
  await question.getByRole('button', { name: 'Cancel' }).click()
  await button('Disconnect').click()
  expect(wire.lines().filter(line => line.startsWith('DELETE'))).toEqual([])
  await question.getByRole('button', { name: 'Disconnect' }).click()
  await expect.element(page.getByText('Google account disconnected')).toBeVisible()
})

it('creates a calendar that has a name, and keeps the name that was refused', async () => {
  const wire = serve({ 'POST /api/calendars': refuse(422, { detail: 'That one exists' }) })
  await render(shown(true))
  const name = page.getByRole('textbox', { name: 'Calendar name' })
  await name.fill(' ')
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByText('Enter a calendar name')).toBeVisible()
  expect(wire.lines()).not.toContain('POST /api/calendars')
  await name.fill('Fairs')
  await button('Create').click()
  await expect.element(page.getByText('That one exists')).toBeVisible()
  await expect.element(name).toHaveValue('Fairs')
})

it('says so when the service names no page to agree on', async () => {
  serve({ 'GET /api/sync/connections/google': {} })
  await render(shown(true))
  await button('Connect Google Calendar').click()
  await expect.element(page.getByText('Failed to start Google Calendar connect')).toBeVisible()
})
