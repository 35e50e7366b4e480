import { toast } from 'sonner'
import { beforeEach, expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import type { Company, Profile, UserRole } from '@/core/services/records'
import { replaceTransport } from '@/core/services/serviceClients'
import { useAuthStore } from '@/core/session/session'
import { fakeWire, heldAnswers, refuse } from '@/test/wire'
import { Toaster } from '@/ui/overlays/Toaster'
import TenDlcPage from './TenDlcPage'

const larkfield = { id: 7, uuid: 'c7', name: 'Larkfield' }
const harbor = { id: 8, uuid: 'c8', name: 'Harbor' }
const brands = '/api/companies/7/telnyx/brands'
const campaigns = '/api/companies/7/telnyx/campaigns'
const brand = {
  id: 1,
  externalId: 'B1',
  brandData: { displayName: 'Larkfield Supply', identityStatus: 'PENDING' },
}
const campaign = {
  id: 2,
  externalId: 'C1',
  status: 'ACTIVE',
  campaignData: { usecase: 'POLLS', assignedNumbers: { '12125550101': 'x' } },
}

async function open(
  answers: Record<string, unknown> = {},
  ownedCompanies: Company[] = [larkfield],
  roles: UserRole[] = ['ROLE_COMPANY_ADMIN'],
) {
  const all: Record<string, unknown> = {
    [`GET ${brands}`]: { 'hydra:member': [brand] },
    [`GET ${brands}/B1/campaigns`]: [campaign],
    'GET /api/numbers': {
      member: [1, 2, 3].map(id => ({ id, number: `1212555010${id}`, features: ['sms'] })),
    },
    ...answers,
  }
  const wire = fakeWire(all)
  replaceTransport(wire.adapter)
  useAuthStore.setState({ user: { id: 1, uuid: 'u1', roles, ownedCompanies } as Profile })
  await render(
    <>
      <TenDlcPage />
      <Toaster />
    </>,
  )
  return { all, wire }
}

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const dialog = page.getByRole('dialog')

beforeEach(async () => {
  await page.viewport(1280, 900)
  toast.dismiss()
})

it.each<[string, UserRole, Company[]]>([
  ['Admins only', 'ROLE_USER', [larkfield]],
  ['No company to manage', 'ROLE_ADMIN', []],
])('says "%s" without asking anything', async (title, role, companies) => {
  const { wire } = await open({}, companies, [role])
  await expect.element(page.getByRole('heading', { name: title })).toBeVisible()
  expect(wire.lines()).toEqual([])
})

it('shows nothing of a company that is no longer chosen', async () => {
  const { hold, waiting } = heldAnswers()
  const { all } = await open({ 'GET /api/companies/8/telnyx/brands': [] }, [larkfield, harbor])
  all[`GET ${brands}/B1/campaigns`] = hold
  await button(/Larkfield Supply/).click()
  await expect.element(page.getByText(/^This brand is/)).toBeVisible()
  const [late] = await waiting(1)
  await page.getByRole('combobox', { name: 'Company' }).click()
  await page.getByRole('option', { name: 'Harbor' }).click()
  late!.answer([campaign])
  await expect.element(page.getByText(/^No brands yet/)).toBeVisible()
  await expect.element(page.getByRole('heading', { name: 'Campaigns' })).not.toBeInTheDocument()
})

it('keeps the reasons of refused numbers, even when the campaigns cannot be read again', async () => {
  const { all, wire } = await open({
    [`POST ${campaigns}/C1/numbers`]: {
      assigned: ['+12125550101', '+12125550102'],
      failed: [{ phoneNumber: '12125550103', error: 'Not a mobile number' }],
    },
  })
  await button(/Larkfield Supply/).click()
  await button(/POLLS/).click()
  await button('Assign numbers').click()
  const boxes = dialog.getByRole('checkbox')
  await expect.element(boxes.nth(0).getByText('Assigned')).toBeVisible()
  for (const box of [0, 1, 2]) await boxes.nth(box).click()
  all[`GET ${brands}/B1/campaigns`] = refuse(500)
  await button('Assign').click()
  await expect.element(page.getByText('Assigned 2, 1 failed.')).toBeVisible()
  await expect.element(dialog.getByText('12125550103 — Not a mobile number')).toBeVisible()
  await expect.element(dialog.getByText('1 selected')).toBeVisible()
  await expect.element(boxes.nth(2)).toBeChecked()
  expect(wire.lines().filter(line => line === `GET ${brands}/B1/campaigns`)).toHaveLength(2)
})

it('asks for the terms once for each use, and goes on without them', async () => {
  const terms = (code: string) => `GET ${brands}/B1/usecases/${code}`
  const { all, wire } = await open({
    'GET /api/telnyx/10dlc/enums/usecase': [{ code: 'POLLS' }, { code: 'CARE' }],
    [terms('POLLS')]: refuse(500, { detail: 'No carrier answered.' }),
    [terms('CARE')]: { monthlyFee: 10, carriers: [{ carrier: 'Coastal' }] },
  })
  const choose = async (code: string) => {
    await dialog.getByRole('combobox', { name: 'Usecase' }).click()
    await page.getByRole('option', { name: code }).click()
    await button('Next').click()
  }
  await button(/Larkfield Supply/).click()
  await button('Create campaign').click()
  await choose('POLLS')
  await expect.element(dialog.getByText('No carrier answered.')).toBeVisible()
  await button('Next').click()
  await expect.element(dialog.getByText('Step 3 of 3')).toBeVisible()
  await button('Back').click()
  all[terms('POLLS')] = { carriers: [] }
  await button('Retry').click()
  await expect.element(dialog.getByText(/^No carrier terms returned/)).toBeVisible()
  await button('Back').click()
  await button('Next').click()
  await button('Back').click()
  await choose('CARE')
  await expect.element(dialog.getByText('Campaign subscription: $10.00/mo')).toBeVisible()
  expect(wire.lines().filter(line => line.includes('/usecases/'))).toEqual([
    terms('POLLS'),
    terms('POLLS'),
    terms('CARE'),
  ])
})
