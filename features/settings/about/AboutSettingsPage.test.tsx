import { act } from 'react'
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import type { UpdateStatus } from '@/bridge/messages'
import AboutSettingsPage from './AboutSettingsPage'

const host = vi.hoisted(() => ({
  channel: 'direct',
  tell: (_status: unknown) => {},
  checkForUpdates: vi.fn(),
  installUpdate: vi.fn(),
}))

vi.mock('@/core/desktop/bridge', () => ({
  bridge: {
    ...host,
    invoke: async () => ({ version: '1.4.0', channel: host.channel }),
    on: (_message: string, tell: typeof host.tell) => {
      host.tell = tell
      return () => {}
    },
  },
}))

const check = page.getByRole('button', { name: 'Check for Updates' })
const tell = (status: UpdateStatus) => act(() => host.tell(status))

it('follows an update from the check to the restart, also after a failure', async () => {
  host.channel = 'direct'
  await render(<AboutSettingsPage />)
  await expect.element(page.getByText('v1.4.0')).toBeVisible()
  await check.click()
  expect(host.checkForUpdates).toHaveBeenCalledOnce()
  // The host has not answered yet: a second check would only disturb the first.
  await expect.element(check).toBeDisabled()
  tell({ status: 'error', message: 'no route' })
  await expect.element(page.getByText('Update failed: no route')).toBeVisible()
  await expect.element(check).toBeEnabled()
  tell({ status: 'downloading' })
  await expect.element(page.getByText('Downloading update... %')).toBeVisible()
  tell({ status: 'downloaded', version: '2.0.0' })
  await page.getByRole('button', { name: 'Restart & Update' }).click()
  expect(host.installUpdate).toHaveBeenCalledOnce()
  await expect.element(check).not.toBeInTheDocument()
})

it('leaves the updates of a store build to the store', async () => {
  host.channel = 'testflight'
  await render(<AboutSettingsPage />)
  await expect.element(page.getByRole('button', { name: 'Open TestFlight' })).toBeVisible()
  await expect.element(check).not.toBeInTheDocument()
})
