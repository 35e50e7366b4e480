import { beforeAll, expect, it } from 'vitest'
import type { User } from '@/core/services/records'
import type { ApiContact } from '@/features/contacts/contactRecords'
import { useContactsStore } from '@/features/contacts/contactsStore'
import { useUsersStore } from '@/features/directory/usersStore'
import { usePhoneStore } from '@/features/lines/ownLinesStore'
import { lookupCallerInfo } from './callerLookup'

const LINE = '14155550100'

beforeAll(() => {
  const users = [
    { uuid: 'a', sipExtension: '1002', firstName: 'Marcus', lastName: null, avatarUrl: '/m.png' },
    { uuid: 'b', sipExtension: '1003', email: '' },
    { uuid: 'c', sipExtension: '' },
  ] as User[]
  useUsersStore.setState({ usersByUuid: Object.fromEntries(users.map(user => [user.uuid, user])) })
  usePhoneStore
    .getState()
    .setPhoneNumbersFromApi([
      { id: 1, number: LINE, company: { id: 1, uuid: 'x', name: 'Larkfield', color: 'green' } },
    ])
  const contact = { id: 7, firstName: 'Ann', lastName: 'Li', companyName: 'Li & Co' } as ApiContact
  useContactsStore.setState({ groupedContacts: { company: { '12025550123': contact } } })
})

it.each([
  ['1002', LINE, { name: 'Marcus', avatar: '/m.png', colorSeed: 'a' }],
  ['1003', undefined, { name: 'Ext. 1003' }],
  [
    '+12025550123',
    LINE,
    {
      name: 'Ann Li',
      colorSeed: '7',
      company: 'Li & Co',
      companyColor: 'green',
      localCompanyName: 'Larkfield',
    },
  ],
  ['12025550123', undefined, undefined],
  ['12025550199', LINE, undefined],
  ['', LINE, undefined],
])('knows %s, who calls %s', (remote, local, known) => {
  const found = lookupCallerInfo(remote, local)
  if (known) expect(found).toMatchObject({ ...known, phone: remote })
  else expect(found).toBeUndefined()
})
