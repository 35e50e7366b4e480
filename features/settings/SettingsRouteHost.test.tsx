import { useState } from 'react'
import { Link, MemoryRouter } from 'react-router'
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { replaceTransport } from '@/core/services/serviceClients'
import { fakeWire } from '@/test/wire'
import { SettingsRouteHost } from './SettingsRouteHost'

function Field({ label }: { label: string }) {
  const [text, setText] = useState('')
  return <input aria-label={label} value={text} onChange={event => setText(event.target.value)} />
}

vi.mock('./settingsRoutes', () => ({
  SETTINGS_ROUTES: {
    '/settings/profile': () => <Field label="Name" />,
    '/settings/media': () => <Field label="Microphone" />,
  },
  SETTINGS_PREFETCH_ORDER: [],
  UNKEPT_SETTINGS_PATHS: ['/settings/media'],
}))

it('keeps what was typed on a settings page while another one shows, but for pages that hold a device', async () => {
  replaceTransport(fakeWire({}).adapter)
  await render(
    <MemoryRouter initialEntries={['/settings/profile']}>
      <Link to="/settings/profile">Profile</Link>
      <Link to="/settings/media">Media</Link>
      <SettingsRouteHost fallback={null} />
    </MemoryRouter>,
  )
  await page.getByLabelText('Name').fill('Ann')
  await page.getByRole('link', { name: 'Media' }).click()
  await expect.element(page.getByLabelText('Name')).not.toBeVisible()
  await page.getByLabelText('Microphone').fill('Headset')

  await page.getByRole('link', { name: 'Profile' }).click()
  await expect.element(page.getByLabelText('Name')).toHaveValue('Ann')
  await page.getByRole('link', { name: 'Media' }).click()
  await expect.element(page.getByLabelText('Microphone')).toHaveValue('')
})
