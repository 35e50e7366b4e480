import { expect, it } from 'vitest'
import type { Company } from '@/core/services/records'
import { companyChangesOf, companyFieldsOf } from './companyForm'

const company = (phoneNumber: string | null, country = 'US'): Company => ({
  id: 1,
  uuid: 'c',
  name: 'Larkfield',
  phoneNumber,
  country,
})

it.each([
  ['14155550100', 'US', 'US', '4155550100'],
  ['+40721234567', 'US', 'RO', '721234567'],
  ['205', 'DE', 'DE', '205'],
  [null, 'DE', 'DE', ''],
])(
  'splits the phone %s of a company in %s into %s and %s, and leaves it alone untouched',
  (stored, ...row) => {
    const [country, phoneCountryCode, phoneNumber] = row
    const record = company(stored, country!)
    const fields = companyFieldsOf(record)
    expect(fields).toMatchObject({ phoneCountryCode, phoneNumber })
    expect(companyChangesOf(record, { ...fields, companyName: 'Bolt' })).toEqual({ name: 'Bolt' })
  },
)

it.each([
  ['RO', '0721 234 567', '+40721 234 567'],
  ['IT', '06 1234 5678', '+3906 1234 5678'],
  // Numbers of the Vatican City are written like those of Rome around it.
  ['IT', '06 6982 1234', '+3906 6982 1234'],
  ['IT', '312 345 6789', '+39312 345 6789'],
  ['US', '4155550199', '+14155550199'],
  ['US', '+44 20 7946 0018', '+44 20 7946 0018'],
  ['US', '  ', ''],
  ['XX', '0123', '123'],
])('sends a phone edited in %s from %j to %j', (phoneCountryCode, phoneNumber, sent) => {
  const record = company('14155550100')
  const fields = { ...companyFieldsOf(record), phoneCountryCode, phoneNumber }
  expect(companyChangesOf(record, fields).phoneNumber).toBe(sent)
})
