import { expect, it } from 'vitest'
import { replaceTransport } from '@/core/services/serviceClients'
import { fakeWire } from '@/test/wire'
import { type NumberSearchFilters, purchaseApi, searchQuery } from './purchaseClient'
import { SEARCH_COUNTRIES } from './searchOptions'

const filters: NumberSearchFilters = {
  country_code: 'US',
  phone_number_type: 'local',
  search_by: 'national_destination_code',
  search_by_value: '',
  pattern_filter_type: 'starts_with',
  pattern_filter_value: '',
  consecutive: '',
  limit: 20,
}
const always = {
  'filter[country_code]': 'US',
  'filter[limit]': 20,
  'filter[quickship]': true,
  'filter[best_effort]': true,
  'filter[reservable]': true,
  'filter[exclude_held_numbers]': true,
  'filter[phone_number_type]': 'local',
}

it.each([
  [{}, {}],
  [{ search_by_value: ' 312 ' }, { 'filter[national_destination_code]': ' 312 ' }],
  [{ search_by: 'locality', search_by_value: 'Chicago' }, { 'filter[locality]': 'Chicago' }],
  [{ consecutive: 1 as const }, { 'filter[consecutive]': 1 }],
  [
    { pattern_filter_type: 'ends_with', pattern_filter_value: '56' },
    { 'filter[phone_number][ends_with]': '56' },
  ],
])('asks for what is filled in: %o', (changes, asked) => {
  expect(searchQuery({ ...filters, ...changes })).toEqual({ ...always, ...asked })
})

it('takes odd answers for what they hold', async () => {
  const answers: Record<string, unknown> = {
    'GET /api/telnyx/available_phone_numbers': [{ phoneNumber: '+12125552368', features: ['sms', ''] }, {}],
    'POST /api/telnyx/purchase': [{ id: 7 }, {}],
  }
  replaceTransport(fakeWire(answers).adapter)
  const [found, ...others] = await purchaseApi.search(filters)
  expect([found?.phoneNumber, found?.features, others]).toEqual(['+12125552368', ['sms'], []])
  expect(await purchaseApi.purchase(['+12125552368'])).toEqual([7])
  answers['POST /api/telnyx/purchase'] = null
  expect(await purchaseApi.purchase(['+12125552368'])).toEqual([])
})

it('begins the countries with the United States', () => {
  const [first, ...others] = SEARCH_COUNTRIES.map(({ name }) => name)
  expect([first, others.length]).toEqual(['United States', 131])
  expect(others).toEqual(others.toSorted((a, b) => a.localeCompare(b)))
})
