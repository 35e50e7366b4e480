import { MemoryRouter } from 'react-router'
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import type { Profile } from '@/core/services/records'
import { replaceTransport } from '@/core/services/serviceClients'
import { useAuthStore } from '@/core/session/session'
import { fakeWire, refuse } from '@/test/wire'
import { SettingsSidebar } from './SettingsSidebar'

it.each([
  { uuid: 'u1', factor: { policy: 'optional' }, history: refuse(500), isOffered: true, asked: 2 },
  { uuid: 'u2', factor: { policy: 'off' }, history: { effectiveEnabled: true }, isOffered: true, asked: 2 },
  { uuid: 'u3', factor: { policy: 'off' }, history: { effectiveEnabled: false }, isOffered: false, asked: 2 },
  // Not an answer: the next visit asks again.
  { uuid: 'u4', factor: { policy: 'off' }, history: refuse(500), isOffered: false, asked: 4 },
])('offers "Security" where there is something to manage: $factor, $history', async row => {
  const wire = fakeWire({ 'GET /api/me/2fa': row.factor, 'GET /api/me/login_history_settings': row.history })
  replaceTransport(wire.adapter)
  useAuthStore.setState({ user: { id: 1, uuid: row.uuid } as Profile, sessionReady: true })
  const visit = () =>
    render(
      <MemoryRouter>
        <SettingsSidebar />
      </MemoryRouter>,
    )
  const first = await visit()
  await expect.poll(() => wire.sent.length).toBe(2)
  await expect.poll(() => page.getByRole('link', { name: 'Security' }).elements().length).toBe(+row.isOffered)
  await first.unmount()
  await visit()
  await expect.poll(() => page.getByRole('link', { name: 'Security' }).elements().length).toBe(+row.isOffered)
  expect(wire.sent).toHaveLength(row.asked)
})
