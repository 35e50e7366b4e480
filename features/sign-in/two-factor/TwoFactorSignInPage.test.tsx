import { createMemoryRouter, RouterProvider } from 'react-router'
import { beforeEach, expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { replaceTransport } from '@/core/services/serviceClients'
import { useAuthStore } from '@/core/session/session'
import { fakeWire, refuse } from '@/test/wire'
import { TwoFactorSignInPage } from './TwoFactorSignInPage'

const sms = { id: '1', type: 'sms', isPrimary: true, hint: 'a phone ending in 0123' }
const email = { id: '2', type: 'email', isPrimary: false, hint: null }
const tokens = { token: 'access' }

async function open(answers: Record<string, unknown> = {}) {
  const wire = fakeWire({
    'POST /api/login/2fa/status': { methods: [sms, email], recoveryCodesRemaining: 3 },
    'POST /api/login/2fa/send': {},
    'POST /api/login/2fa': tokens,
    'GET /api/users/profile': { id: 7, uuid: 'ann', email: 'ann@example.com' },
    ...answers,
  })
  replaceTransport(wire.adapter)
  const routes = [
    { path: '/login/2fa', Component: TwoFactorSignInPage },
    { path: '*', element: 'elsewhere' },
  ]
  const router = createMemoryRouter(routes, { initialEntries: ['/login/2fa?challenge=dare'] })
  const screen = await render(<RouterProvider router={router} />)
  return {
    screen,
    wire,
    press: (name: string | RegExp) => screen.getByRole('button', { name }).click(),
    bodies: (line: string) => wire.sent.filter(request => request.line === line).map(({ body }) => body),
    address: () => router.state.location.pathname + router.state.location.search,
  }
}

beforeEach(() => useAuthStore.getState().logout())

it('sends each method one code, and signs in with the right one', async () => {
  const codes = [refuse(422, { error: 'invalid_code', detail: 'That code is not right.' }), tokens]
  const { screen, press, bodies, address } = await open({ 'POST /api/login/2fa': () => codes.shift() })
  await expect.element(screen.getByText('We sent a 6-digit code to a phone ending in 0123.')).toBeVisible()
  await expect.element(screen.getByRole('button', { name: /Resend code in \d+s/ })).toBeDisabled()

  await press('Use another method')
  await press(/^Email/)
  await expect.element(screen.getByText('We sent a 6-digit code to your email.')).toBeVisible()
  await press('Use another method')
  await press(/^Text message/)
  const sent = ['sms', 'email'].map(method => ({ challengeToken: 'dare', method }))
  expect(bodies('POST /api/login/2fa/send')).toEqual(sent)

  const field = screen.getByLabelText('Verification code')
  await field.fill('12 34-56x')
  await userEvent.keyboard('{Enter}')
  await expect.element(screen.getByRole('alert')).toHaveTextContent('That code is not right.')
  await expect.element(field).toHaveValue('')
  await userEvent.keyboard('654321{Enter}')
  await expect.element(screen.getByText('elsewhere')).toBeVisible()
  expect(address()).toBe('/inbox')
  expect(bodies('POST /api/login/2fa')).toMatchObject([{ code: '123456' }, { method: 'sms', code: '654321' }])
})

it('claims no code that was not sent', async () => {
  const { screen } = await open({
    'POST /api/login/2fa/send': refuse(500, { detail: 'The network is down.' }),
  })
  await expect.element(screen.getByRole('alert')).toHaveTextContent('The network is down.')
  expect(screen.getByText(/We sent/).query()).toBeNull()
  await expect.element(screen.getByRole('button', { name: 'Resend code' })).toBeEnabled()
})

it('takes a recovery code as it is written', async () => {
  const { screen, press, bodies } = await open()
  await press('Use another method')
  await press(/^Recovery code/)
  await screen.getByLabelText('Recovery code').fill(' ab12-cd34 ')
  await press('Sign in')
  await expect.element(screen.getByText('elsewhere')).toBeVisible()
  expect(bodies('POST /api/login/2fa')).toMatchObject([{ method: 'recovery', code: 'ab12-cd34' }])
})

it.each([
  ['POST /api/login/2fa/status', 'challenge_expired'],
  ['POST /api/login/2fa', 'too_many_attempts'],
])('is back at the sign-in, with the reason, when %s answers %s', async (line, error) => {
  const { screen, address } = await open({ [line]: refuse(401, { error, detail: 'Sign in again.' }) })
  if (line === 'POST /api/login/2fa') {
    await screen.getByLabelText('Verification code').fill('1')
    await userEvent.keyboard('{Enter}')
  }
  await expect.element(screen.getByText('elsewhere')).toBeVisible()
  expect(address()).toBe('/login?error=Sign%20in%20again.')
})

it('has the first method set up, and shows its recovery codes before it goes on', async () => {
  const { screen, press, bodies, address } = await open({
    'POST /api/login/2fa/status': {},
    'POST /api/login/2fa/setup': { hint: '+1 202 555 0123' },
    'POST /api/login/2fa/setup/confirm': { ...tokens, recoveryCodes: ['ab12-cd34', 'ef56-ab78'] },
  })
  await press(/^Text message/)
  const phone = screen.getByLabelText('Phone number')
  await phone.fill('5550')
  await press('Send code')
  await expect.element(screen.getByText('Enter a valid phone number with country code.')).toBeVisible()
  expect(bodies('POST /api/login/2fa/setup')).toEqual([])
  await phone.fill('+12025550123')
  await expect.element(phone).toHaveValue('1 202 555 0123')
  await press('Send code')
  await screen.getByLabelText('Verification code').fill('123456')
  await press('Verify and turn on')

  await expect.element(screen.getByText('ef56-ab78')).toBeVisible()
  expect(useAuthStore.getState().isLoggedIn).toBe(false)
  await press('Continue')
  await expect.element(screen.getByText('elsewhere')).toBeVisible()
  expect(address()).toBe('/inbox')
  const setup = { challengeToken: 'dare', type: 'sms', phone: '12025550123' }
  expect(bodies('POST /api/login/2fa/setup')).toEqual([setup])
})
