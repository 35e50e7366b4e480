import { asFields, listOf } from '@/core/services/fields'
import type { ApiContact, ContactPhoneNumber, ContactTag, GroupedContacts } from './contactRecords'

const TEXTS = [
  'firstName',
  'lastName',
  'email',
  'companyName',
  'jobTitle',
  'avatar',
  'country',
  'state',
  'city',
  'zip',
  'address1',
  'address2',
  'cid',
  'ownerNumber',
] as const

/** A contact without what cannot be read of it. Without an id it is none. */
export function readContact(raw: unknown): ApiContact | null {
  const fields = asFields(raw)
  if (typeof fields.id !== 'number') return null
  const odd = TEXTS.filter(name => typeof (fields[name] ?? '') !== 'string')
  const { phoneNumbers, tags } = fields
  return {
    ...(fields as unknown as ApiContact),
    ...Object.fromEntries(odd.map(name => [name, null])),
    ...(phoneNumbers !== undefined && { phoneNumbers: listOf(phoneNumbers, having('phoneNumber')) }),
    ...(tags !== undefined && { tags: listOf(tags, having('name')) }),
  } as ApiContact
}

/** The whole address book: every list of the program names its rows by it. */
export function readAddressBook(raw: unknown): GroupedContacts {
  return Object.fromEntries(
    Object.entries(asFields(raw)).map(([ownNumber, group]) => [
      ownNumber,
      Object.fromEntries(
        Object.entries(asFields(group)).flatMap(([number, one]) => {
          const contact = readContact(one)
          return contact ? [[number, contact]] : []
        }),
      ),
    ]),
  )
}

const having = (name: string) => (raw: unknown) =>
  typeof asFields(raw)[name] === 'string' ? (raw as ContactPhoneNumber & ContactTag) : null
