import { expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { replaceTransport } from '@/core/services/serviceClients'
import { fakeWire, heldAnswers, refuse } from '@/test/wire'
import { Toaster } from '@/ui/overlays/Toaster'
import SecuritySettingsPanel from './SecuritySettingsPanel'

const totp = { id: 'a', type: 'totp', isPrimary: true, hint: null }
const sms = { id: 'b', type: 'sms', isPrimary: false, hint: 'a phone ending in 0123' }
const account = { policy: 'optional', methods: [totp, sms], recoveryCodesRemaining: 4 }
const codes = Array.from({ length: 10 }, (_, index) => `code-${index}`)

async function open(overview: unknown, answers: Record<string, unknown> = {}) {
  const wire = fakeWire({
    'GET /api/me/2fa': overview,
    'GET /api/me/login_history_settings': { effectiveEnabled: true },
    'GET /api/me/login_history': {},
    ...answers,
  })
  replaceTransport(wire.adapter)
  const screen = await render(
    <>
      <SecuritySettingsPanel />
      <Toaster />
    </>,
  )
  const button = (name: string | RegExp) => screen.getByRole('button', { name })
  return { screen, wire, button, press: (name: string | RegExp) => button(name).click() }
}

it('turns on with an app, and shows the recovery codes even if the dialog was closed meanwhile', async () => {
  const answers = heldAnswers()
  const { screen, press } = await open(
    {},
    {
      'POST /api/me/2fa/setup': { otpauthUri: 'otpauth://totp/Marnu?secret=KEY', secret: 'KEY' },
      'POST /api/me/2fa/setup/confirm': answers.hold,
    },
  )
  await expect.element(screen.getByText(/^Not turned on/)).toBeVisible()
  await expect.element(screen.getByText('No sign-ins yet.')).toBeVisible()
  await press('Turn on')
  await press(/^Authenticator app/)
  await expect.element(screen.getByAltText('QR code for your authenticator app')).toBeVisible()
  await expect.element(screen.getByText('KEY', { exact: true })).toBeVisible()
  await screen.getByLabelText('Verification code').fill('123456')
  await userEvent.keyboard('{Enter}{Escape}')
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument()

  const [confirmed] = await answers.waiting(1)
  confirmed!.answer({ methods: [totp], recoveryCodesRemaining: 10, recoveryCodes: codes })
  await expect.element(screen.getByText('code-9')).toBeVisible()
  await press('Done')
  await expect.element(screen.getByText('10 of 10 codes left')).toBeVisible()
})

it('takes a fresh code to renew the recovery codes, and to remove a method', async () => {
  const answers = [
    refuse(422, { error: 'invalid_code', detail: 'That code is not right.' }),
    { ...account, methods: [totp] },
  ]
  const { screen, wire, button, press } = await open(
    { ...account, recoveryCodesRemaining: 3 },
    {
      'POST /api/me/2fa/recovery-codes': { recoveryCodes: codes },
      'DELETE /api/me/2fa/methods/b': () => answers.shift(),
    },
  )
  await expect.element(screen.getByText('Running low — generate a new set.')).toBeVisible()
  await press('Generate new codes')
  await screen.getByLabelText('Verification code').fill('111111')
  await press('Generate')
  await press('Done')
  await expect.element(screen.getByText('10 of 10 codes left')).toBeVisible()

  await button('Remove').nth(1).click()
  const dialog = screen.getByRole('dialog', { name: 'Remove text message (sms)?' })
  await dialog.getByLabelText('Verification code').fill('222222')
  await dialog.getByRole('button', { name: 'Remove' }).click()
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('That code is not right.')
  await dialog.getByLabelText('Verification code').fill('333333')
  await dialog.getByRole('button', { name: 'Remove' }).click()
  await expect.element(screen.getByText('Method removed.')).toBeVisible()
  await expect.element(dialog).not.toBeInTheDocument()
  expect(wire.sent.at(-1)?.body).toEqual({ method: 'totp', code: '333333' })
})

it('keeps the only method of an account that needs one, and says why', async () => {
  const { button } = await open({ ...account, policy: 'required', methods: [totp] })
  await expect.element(button('Remove')).toBeDisabled()
  await expect.element(button('Remove')).toHaveAttribute('title', 'Required by your organization')
  await expect.element(button('Add method')).toBeEnabled()
})

it.each([
  [true, 'No sign-ins yet.'],
  [false, /^Two-factor authentication is turned off/],
])('shows what is left without a second factor, with a history: %s', async (effectiveEnabled, text) => {
  const { screen, button } = await open(
    { policy: 'off' },
    { 'GET /api/me/login_history_settings': { effectiveEnabled } },
  )
  await expect.element(screen.getByText(text)).toBeVisible()
  expect(button('Turn on').query()).toBeNull()
  expect(screen.getByRole('heading', { name: 'Two-factor authentication' }).elements()).toHaveLength(
    effectiveEnabled ? 0 : 1,
  )
})
