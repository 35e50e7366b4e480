import { AxiosError } from 'axios'
import { expect, it } from 'vitest'
import type { Company, User } from '@/core/services/records'
import { companyChipText, extensionObjection, memberCompanies, memberErrorText } from './memberRules'

const member = (id: number, more: Partial<User>): User => ({
  id,
  uuid: `u${id}`,
  email: `${id}@x.example`,
  ...more,
})
const ann = member(1, { firstName: 'Ann', sipExtension: '205' })

it.each([
  ['0123', /leading zero/],
  ['12', /3 or 4 digits/],
  ['12345', /3 or 4 digits/],
  ['', /3 or 4 digits/],
  ['205', 'Extension 205 is already used by Ann'],
  ['9999', undefined],
])('the extension %j: %s', (extension, objection) => {
  const found = extensionObjection(extension, member(2, {}), [ann])
  if (objection instanceof RegExp) expect(found).toMatch(objection)
  else expect(found).toBe(objection)
})

it('shows companies that are known by name, and those of the own lines for who has none', () => {
  const own = [{ name: 'Larkfield' }]
  const named = { name: 'Depot' } as Company
  expect(memberCompanies(member(1, { companies: [] }), own)).toBe(own)
  expect(memberCompanies(member(1, { companies: ['/api/companies/1', named] }), own)).toEqual([named])
  expect(['Harbor Lamps', 'Larkfield Supply', ''].map(companyChipText)).toEqual([
    'Harbor Lamps',
    'Supply',
    '--',
  ])
})

it.each([
  [{ violations: [{ message: 'Taken.' }, {}, { message: 'Odd.' }], detail: 'email: Taken.' }, 'Taken., Odd.'],
  [{ violations: [], detail: ' ', message: ' No seat left ' }, 'No seat left'],
  [{}, 'Failed'],
])('reads %j as %s', (data, text) => {
  const response = { data } as AxiosError['response']
  expect(memberErrorText(new AxiosError('Request failed', '', undefined, null, response), 'Failed')).toBe(
    text,
  )
})
