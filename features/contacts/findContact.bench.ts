import { replaceTransport } from '@/core/services/serviceClients'
import { bench, timesAsLong } from '@/test/bench'
import { fakeWire } from '@/test/wire'
import { useContactsStore } from './contactsStore'

const OWN = '12025550101'
const ADDRESS_BOOK_SIZE = 20_000

bench('naming 1,000 unknown numbers, against 1,000 known ones', 10, async () => {
  const contacts = Array.from({ length: ADDRESS_BOOK_SIZE }, (_, id) => {
    const phoneNumber = String(12_025_000_000 + id)
    return [phoneNumber, { id, phoneNumbers: [{ id, phoneNumber }] }]
  })
  replaceTransport(fakeWire({ 'GET /api/contacts-all': { [OWN]: Object.fromEntries(contacts) } }).adapter)
  const { fetchGroupedContacts, findContact } = useContactsStore.getState()
  await fetchGroupedContacts()

  const name = (first: number) => () => {
    for (let number = first; number < first + 1000; number++) findContact(OWN, String(number))
  }
  return timesAsLong(name(99_025_000_000), name(12_025_000_000))
})
