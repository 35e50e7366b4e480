import { createMemoryRouter, RouterProvider } from 'react-router'
import { beforeEach, expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { replaceTransport } from '@/core/services/serviceClients'
import { fakeWire, refuse } from '@/test/wire'
import { keepHandOff, registrationNextStep, registrationToken } from './handOff'
import { SignUpPages } from './SignUpPages'

async function open(address: string, answers: Record<string, unknown> = {}) {
  const wire = fakeWire(answers)
  replaceTransport(wire.adapter)
  const router = createMemoryRouter([{ path: '*', Component: SignUpPages }], { initialEntries: [address] })
  const screen = await render(<RouterProvider router={router} />)
  return {
    screen,
    bodies: () => wire.sent.map(({ body }) => body),
    press: (name: string) => screen.getByRole('button', { name }).click(),
    fill: (label: string, text: string) => screen.getByLabelText(label, { exact: true }).fill(text),
    address: () => router.state.location.pathname,
  }
}

beforeEach(async () => {
  localStorage.clear()
  await keepHandOff({ registrationToken: 'first', nextStep: 'account_type' })
})

it('marks no account type that the service refused, and goes on by the one it took', async () => {
  const answers = [
    refuse(422, { detail: 'Not now.' }),
    refuse(500),
    { registrationToken: 'second', nextStep: 'phone_start' },
  ]
  const page = await open('/register/account-type', {
    'POST /api/registration/account-type': () => answers.shift(),
  })
  for (const reason of ['Not now.', 'Something went wrong']) {
    await page.press('For personal use')
    await expect.element(page.screen.getByRole('alert')).toHaveTextContent(reason)
    expect(page.screen.getByRole('button', { pressed: true }).query()).toBeNull()
  }
  expect([await registrationToken(), registrationNextStep()]).toEqual(['first', 'account_type'])

  await page.press('For business')
  await expect.poll(page.address).toBe('/register/business-profile')
  expect([await registrationToken(), registrationNextStep()]).toEqual(['second', 'phone_start'])
  expect(localStorage.getItem('registrationAccountType')).toBe('business')
  expect(page.bodies().at(-1)).toEqual({ registrationToken: 'first', accountType: 'business' })
})

it('signs up step by step, where a refusal costs nothing that was typed', async () => {
  const profiles = [
    refuse(422, { detail: 'Too short.' }),
    { registrationToken: 'c', nextStep: 'phone_start' },
  ]
  const page = await open('/register/email', {
    'POST /api/registration/email': { registrationToken: 'b', nextStep: 'personal_usage' },
    'POST /api/registration/personal-usage': () => profiles.shift(),
    'POST /api/registration/phone-start': { registrationToken: 'd', nextStep: 'phone_verify' },
    'POST /api/registration/phone-verify': {},
  })
  await page.fill('Email', 'ann@example.com')
  await page.fill('Password', 'secret')
  await page.press('Continue')
  await page.fill('First name', 'A')
  await page.fill('Last name', 'Archer')
  await page.press('Continue')
  await expect.element(page.screen.getByRole('alert')).toHaveTextContent('Too short.')
  await expect.element(page.screen.getByLabelText('Last name')).toHaveValue('Archer')
  await page.press('Continue')
  await page.fill('Phone number', '12025550123')
  await page.press('Send code')
  await page.fill('Verification code', '123456')
  await page.press('Continue')
  await expect.poll(page.address).toBe('/register/success')
  expect(page.bodies()).toEqual([
    { registrationToken: null, email: 'ann@example.com', password: 'secret' },
    { registrationToken: 'b', firstName: 'A', lastName: 'Archer' },
    { registrationToken: 'b', firstName: 'A', lastName: 'Archer' },
    { registrationToken: 'c', phone: '12025550123' },
    { registrationToken: 'd', code: '123456' },
  ])
  expect([await registrationToken(), registrationNextStep()]).toEqual([null, null])
})
