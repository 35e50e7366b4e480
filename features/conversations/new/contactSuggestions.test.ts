import { expect, it } from 'vitest'
import type { ApiContact, GroupedContacts } from '@/features/contacts/contactRecords'
import { suggestContacts } from './contactSuggestions'

const contact = (id: number, firstName: string, companyName: string, ...numbers: string[]) =>
  ({ id, firstName, companyName, phoneNumbers: numbers.map(phoneNumber => ({ phoneNumber })) }) as ApiContact

const ruth = contact(1, 'Ruth', 'Kitebridge', '14155550164', '14155550165')
const sam = contact(2, 'Sam', '', '40722123456')
const nobody = contact(3, '', '', '16285550147')
const contacts: GroupedContacts = {
  company: { 14155550164: ruth, 14155550165: ruth, 16285550147: nobody },
  12025550101: { 40722123456: sam, 14155550164: ruth },
}

it.each([
  ['164', ['Ruth 14155550164']],
  ['16', []],
  ['(415) 555-01', ['Ruth 14155550164', 'Ruth 14155550165']],
  ['0722 123', ['Sam 40722123456']],
  ['555', ['Ruth 14155550164', 'Ruth 14155550165', '(628) 555-0147 16285550147']],
  ['kite', ['Ruth 14155550164', 'Ruth 14155550165']],
  ['s', ['Sam 40722123456']],
  [' ', []],
])('finds for "%s"', (typed, found) =>
  expect(
    suggestContacts(contacts, '12025550101', typed).map(({ name, number }) => `${name} ${number}`),
  ).toEqual(found),
)

it('stops at eight', () => {
  const many = Array.from({ length: 20 }, (_, id) => contact(id, `Ann ${id}`, '', `1415555${1000 + id}`))
  expect(suggestContacts({ company: { ...many } as never }, '', 'ann')).toHaveLength(8)
})
