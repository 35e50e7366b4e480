import { AxiosError } from 'axios'
import { describe, expect, it } from 'vitest'
import { brandErrors, emptyBrand } from './brandForm'
import {
  boundsOf,
  type CampaignFields,
  campaignBody,
  checkedSamples,
  detailErrors,
  emptyCampaign,
  feesOf,
  usecaseErrors,
} from './campaignForm'
import { tenDlcErrorMessage } from './tenDlcClient'
import {
  brandStatus,
  brandTitle,
  campaignAssignedNumbers,
  isBrandVerified,
  normalizeCampaignNumber,
  statusTone,
  withRecord,
} from './tenDlcRecords'

const refused = (status: number, data: unknown) =>
  new AxiosError('Request failed', undefined, undefined, null, { status, data } as never)

it.each([
  [
    refused(422, {
      detail: 'Unseen',
      violations: [{ propertyPath: 'ein', message: 'Too short.' }, { propertyPath: '', message: 'Odd.' }, {}],
    }),
    'ein: Too short.\nOdd.',
  ],
  [refused(403, { detail: ' ', message: ' Not yours. ' }), 'Not yours.'],
  [refused(403, {}), 'You are not allowed to manage 10DLC data for this company.'],
  [refused(500, ''), 'Something went wrong. Please try again.'],
  [new Error('Odd answer'), 'Odd answer'],
  [undefined, 'Something went wrong. Please try again.'],
])('tells why a request failed: %#', (failure, text) => expect(tenDlcErrorMessage(failure)).toBe(text))

describe('a record', () => {
  it('of a brand is named and judged by what the provider knows', () => {
    const brand = {
      id: 4,
      status: 'PENDING',
      brandData: { identityStatus: 'vetted_verified', status: 'ACTIVE' },
    }
    expect([brandStatus(brand), isBrandVerified(brand), brandTitle(brand)]).toEqual([
      'vetted_verified',
      true,
      'Brand #4',
    ])
    expect(brandStatus({ id: 4 })).toBe('UNKNOWN')
    expect(brandTitle({ id: 4, externalId: 'B4', brandData: {} })).toBe('B4')
  })

  it.each([
    [{ '1212': 'x' }, ['1212']],
    [['1212'], []],
    [undefined, []],
  ])('of a campaign has the numbers in %o', (assignedNumbers, numbers) =>
    expect(campaignAssignedNumbers({ id: 1, campaignData: { assignedNumbers } })).toEqual(numbers),
  )

  it('takes the place of its former self, but of no other without an id', () => {
    const [one, two, unnamed] = ['a', 'a', null].map((externalId, n) => ({ externalId, n }))
    expect(withRecord([one!, unnamed!], two!)).toEqual([two, unnamed])
    expect(withRecord([unnamed!], { externalId: null, n: 4 })).toHaveLength(2)
  })
})

it.each([
  ['vetted_verified', 'success'],
  ['PENDING_REVIEW', 'pending'],
  ['unverified', 'pending'],
  ['TCR_FAILED', 'danger'],
  ['EXPIRED', 'neutral'],
  [undefined, 'neutral'],
])('colours the status %s', (status, tone) => expect(statusTone(status)).toBe(tone))

it('compares numbers with their "+"', () =>
  expect([' 1212', '+1212 '].map(normalizeCampaignNumber)).toEqual(['+1212', '+1212']))

it.each([
  ['phone', '+12125552368', undefined],
  ['phone', '2125552368', 'Use +E.164 format, e.g. +12125552368'],
  ['phone', '+0125552368', 'Use +E.164 format, e.g. +12125552368'],
  ['phone', '+1234567890123456', 'Use +E.164 format, e.g. +12125552368'],
  ['email', 'a b@example.com', 'Enter a valid email address'],
  ['website', 'www.example.com', 'Enter a full URL, e.g. https://www.example.com'],
  ['website', ' HTTPS://example.com ', undefined],
  ['ein', ' ', 'EIN is required'],
])('judges a brand whose %s is "%s"', (name, value, error) =>
  expect(brandErrors({ ...emptyBrand, [name]: value })[name as 'phone']).toBe(error),
)

describe('a campaign', () => {
  const usecases = [{ code: 'mixed', details: { minSubUsecases: 2, maxSubUsecases: 'many' } }]
  const campaign = (more: Partial<CampaignFields>) => ({ ...emptyCampaign, usecase: 'MIXED', ...more })
  const long = 'x'.repeat(40)

  it.each([
    [1, 'Select 2–5 sub-usecases'],
    [3, undefined],
    [6, 'Select 2–5 sub-usecases'],
  ])('of %i sub-usecases', (count, error) => {
    const subUsecases = Array.from({ length: count }, (_, index) => String(index))
    expect(boundsOf(usecases)).toEqual({ min: 2, max: 5 })
    expect(usecaseErrors(campaign({ subUsecases }), usecases).subUsecases).toBe(error)
    expect(usecaseErrors(campaign({ subUsecases, usecase: 'POLLS' }), usecases)).toEqual({})
  })

  it('is described at length, with plain keywords and two samples', () => {
    const fields = campaign({
      description: ` ${long.slice(1)} `,
      messageFlow: long,
      optinKeywords: 'START, YES',
      optoutKeywords: 'STOP,END',
      samples: [{ text: 'Hello' }, { text: ' ' }, { text: '' }],
    })
    expect(detailErrors(fields)).toEqual({
      description: 'At least 40 characters',
      optinKeywords: 'Comma-separated, alphanumeric, no spaces',
    })
    expect(checkedSamples(fields).map(({ error }) => error)).toEqual([
      undefined,
      'Sample message is required',
      undefined,
    ])
  })

  it('is sent without what is empty or off', () => {
    const samples = ['One ', 'Two', ' ', 'Four'].map(text => ({ text }))
    const fields = { description: long, messageFlow: long, samples, subUsecases: ['a'], ageGated: true }
    const always = { description: long, messageFlow: long, sample1: 'One', sample2: 'Two', sample4: 'Four' }
    expect(campaignBody(campaign(fields))).toEqual({
      ...always,
      usecase: 'MIXED',
      subUsecases: ['a'],
      ageGated: true,
    })
    expect(campaignBody(campaign({ ...fields, usecase: 'POLLS', ageGated: false }))).toEqual({
      ...always,
      usecase: 'POLLS',
    })
  })

  it('costs what the carriers say', () =>
    expect(feesOf({ monthlyFee: 10, quarterlyFee: null, annualFee: 100 })).toBe('$10.00/mo · $100.00/yr'))
})
