import { expect, it } from 'vitest'
import { contactNameOf } from './contactNames'
import { mapApiContactToContact } from './contactRecords'
import { readAddressBook } from './readContact'

it('keeps the address book when some of its contacts are odd', () => {
  const { company = {} } = readAddressBook({
    company: {
      1: {
        id: 1,
        firstName: { en: 'Ann' },
        lastName: 'Lee',
        phoneNumbers: [null, { phoneNumber: '1' }],
        tags: 'VIP',
      },
      2: null,
      3: { firstName: 'Nobody' },
    },
    '12025550101': null,
  })
  expect(Object.keys(company)).toEqual(['1'])
  expect(contactNameOf(company[1])).toBe('Lee')
  expect(mapApiContactToContact(company[1]!)).toMatchObject({ phone: '1', tags: [] })
})
