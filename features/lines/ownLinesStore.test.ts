import { beforeEach, expect, it } from 'vitest'
import { appBus } from '@/core/appBus'
import type { CompanyNumber } from '@/core/services/records'
import { shownOwnNumbers, usePhoneStore } from './ownLinesStore'

const acme = { id: 1, uuid: 'acme', name: 'Acme', color: 'red', logo: '/acme.png' }
const bolt = { id: 2, uuid: 'bolt', name: 'Bolt' }

const numbers: CompanyNumber[] = [
  { id: 1, number: '12025550101', friendlyNumber: '(202) 555-0101', label: 'Sales', company: acme },
  { id: 2, number: '12025550102', friendlyNumber: '(202) 555-0102', company: acme },
  { id: 3, number: '12025550103', friendlyNumber: '(202) 555-0103', company: bolt },
  { id: 4, number: '12025550104', friendlyNumber: '(202) 555-0104' },
]

const store = usePhoneStore.getState
const load = (...ids: number[]) =>
  store().setPhoneNumbersFromApi(numbers.filter(number => ids.includes(number.id)))
const choice = () => [store().selectedCompanyUuid, store().selectedPhoneId]

beforeEach(() => {
  store().clearPhoneNumbers()
  load(1, 2, 3, 4)
})

it('makes lines and companies of the profile, and begins with the first line', () => {
  expect(store().phoneNumbers.map(line => [line.name, line.company, line.isDefault])).toEqual([
    ['Sales', 'Acme', true],
    ['(202) 555-0102', 'Acme', false],
    ['(202) 555-0103', 'Bolt', false],
    ['(202) 555-0104', 'Unknown', false],
  ])
  expect(store().companies).toEqual([
    { uuid: 'acme', name: 'Acme', color: 'red', logo: '/acme.png' },
    { uuid: 'bolt', name: 'Bolt', color: null, logo: null },
  ])
  expect(choice()).toEqual(['acme', 1])
})

it.each([
  ['a line that is still there', () => store().setSelectedPhone(3), [1, 3], ['bolt', 3]],
  ['no line that is gone', () => store().setSelectedPhone(3), [1, 2], [null, null]],
  ['all numbers', () => store().setSelectedPhone(null), [1, 2], [null, null]],
  ['a company that still has lines', () => showAllOf('acme'), [2, 3], ['acme', null]],
  ['no company without lines', () => showAllOf('acme'), [3], [null, null]],
])('keeps %s when the profile comes again', (_, choose, ids, kept) => {
  choose()
  load(...ids)
  expect(choice()).toEqual(kept)
})

function showAllOf(company: string) {
  store().setSelectedCompany(company)
  store().clearSelectedPhoneOnly()
}

it('returns to what was last chosen within a company', () => {
  store().setSelectedPhone(2)
  store().setSelectedCompany('bolt')
  expect(choice()).toEqual(['bolt', 3])
  store().setSelectedCompany('acme')
  expect(choice()).toEqual(['acme', 2])

  store().clearSelectedPhoneOnly()
  store().setSelectedCompany(null)
  expect(choice()).toEqual([null, null])
  store().setSelectedCompany('acme')
  expect(choice()).toEqual(['acme', null])
})

it('falls back to the first line when the remembered one belongs elsewhere now', () => {
  store().setSelectedPhone(2)
  store().setSelectedPhone(3)
  store().setPhoneNumbersFromApi(
    numbers.map(number => (number.id === 2 ? { ...number, company: bolt } : number)),
  )
  store().setSelectedCompany('acme')
  expect(choice()).toEqual(['acme', 1])
})

it.each([
  [() => store().setSelectedPhone(2), ['12025550102']],
  [() => showAllOf('acme'), ['12025550101', '12025550102']],
  [() => store().setSelectedPhone(null), []],
])('names the numbers that lists show', (choose, shown) => {
  choose()
  expect(shownOwnNumbers(store())).toEqual(shown)
})

it('names a line by its friendly number when its label goes', () => {
  store().updatePhoneLabel(1, '')
  expect(store().phoneNumbers[0]).toMatchObject({ label: '', name: '(202) 555-0101' })
})

it('leaves nothing behind at sign-out, nor in storage', () => {
  appBus.emit('auth:logout')
  expect(store()).toMatchObject({ phoneNumbers: [], companies: [], selectedPhoneByCompany: {} })
  expect(choice()).toEqual([null, null])
  expect(localStorage.getItem('phone-storage')).not.toContain('2025550101')
})

it('drops what an older version stored', async () => {
  const state = { phoneNumbers: store().phoneNumbers, selectedPhoneId: 1 }
  store().clearPhoneNumbers()
  localStorage.setItem('phone-storage', JSON.stringify({ state, version: 4 }))
  await usePhoneStore.persist.rehydrate()
  expect(store()).toMatchObject({ phoneNumbers: [], selectedPhoneId: null })
})
