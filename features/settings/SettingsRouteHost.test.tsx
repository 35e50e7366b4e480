import { useState } from 'react'
import { createMemoryRouter, Link, RouterProvider } from 'react-router'
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { replaceTransport } from '@/core/services/serviceClients'
import { fakeWire } from '@/test/wire'
import { SelectRow } from '@/ui/controls/SelectRow'
import { Dialog, DialogContent, DialogTitle } from '@/ui/overlays/Dialog'
import { SettingsRouteHost } from './SettingsRouteHost'

function Field({ label }: { label: string }) {
  const [text, setText] = useState('')
  return <input aria-label={label} value={text} onChange={event => setText(event.target.value)} />
}

function Numbers() {
  const [label, setLabel] = useState('')
  return (
    <Dialog open>
      <DialogContent>
        <DialogTitle>Edit number</DialogTitle>
        <input aria-label="Label" value={label} onChange={event => setLabel(event.target.value)} />
      </DialogContent>
    </Dialog>
  )
}

function Formats() {
  return <SelectRow label="Date format" options={[{ value: 'iso', label: 'ISO' }]} />
}

const state = vi.hoisted(() => ({ isBroken: true }))

vi.mock('./settingsRoutes', () => ({
  SETTINGS_ROUTES: {
    '/settings/profile': () => <Field label="Name" />,
    '/settings/media': () => <Field label="Microphone" />,
    '/settings/numbers': Numbers,
    '/settings/preferences': Formats,
    '/settings/network': () => {
      if (state.isBroken) throw new Error('broken')
      return <Field label="Server" />
    },
  },
  renewPage: () => {},
  SETTINGS_PREFETCH_ORDER: [],
  UNKEPT_SETTINGS_PATHS: ['/settings/media'],
}))

async function open() {
  replaceTransport(fakeWire({}).adapter)
  const element = (
    <>
      <Link to="/settings/profile">Profile</Link>
      <Link to="/settings/media">Media</Link>
      <Link to="/settings/network">Network</Link>
      <SettingsRouteHost fallback={null} />
    </>
  )
  const router = createMemoryRouter([{ path: '*', element }], { initialEntries: ['/settings/profile'] })
  await render(<RouterProvider router={router} />)
  return router
}

it('keeps what was typed on a settings page while another one shows, but for pages that hold a device', async () => {
  await open()
  await page.getByLabelText('Name').fill('Ann')
  await page.getByRole('link', { name: 'Media' }).click()
  await expect.element(page.getByLabelText('Name')).not.toBeVisible()
  await page.getByLabelText('Microphone').fill('Headset')

  await page.getByRole('link', { name: 'Profile' }).click()
  await expect.element(page.getByLabelText('Name')).toHaveValue('Ann')
  await page.getByRole('link', { name: 'Media' }).click()
  await expect.element(page.getByLabelText('Microphone')).toHaveValue('')
})

it('lets a page fail alone, and tries it again', async () => {
  await open()
  await page.getByLabelText('Name').fill('Ann')
  await page.getByRole('link', { name: 'Network' }).click()
  const retry = page.getByRole('button', { name: 'Try again' })
  await expect.element(retry).toBeVisible()
  state.isBroken = false
  await retry.click()
  await expect.element(page.getByLabelText('Server')).toBeVisible()
  await page.getByRole('link', { name: 'Profile' }).click()
  await expect.element(page.getByLabelText('Name')).toHaveValue('Ann')
})

it('closes an open choice when its page goes out of sight', async () => {
  const router = await open()
  await router.navigate('/settings/preferences')
  await page.getByLabelText('Date format').click()
  await expect.element(page.getByRole('option', { name: 'ISO' })).toBeVisible()
  await router.navigate('/settings/profile')
  await expect.element(page.getByRole('option')).not.toBeInTheDocument()
  await page.getByLabelText('Name').fill('Ann')
})

it('hides the dialogs of a page with it', async () => {
  const router = await open()
  await router.navigate('/settings/numbers')
  await page.getByLabelText('Label').fill('Hotline')
  await router.navigate('/settings/profile')
  await page.getByLabelText('Name').fill('Ann')
  await router.navigate('/settings/numbers')
  await expect.element(page.getByLabelText('Label')).toHaveValue('Hotline')
})
