import type { Contact } from './contactRecords'

/** Every number of a contact, each once; the first is the main one. */
export function contactNumbers(contact: Partial<Pick<Contact, 'phoneNumbers' | 'phone'>>): string[] {
  const { phoneNumbers = [], phone = '' } = contact
  return [...new Set(phoneNumbers.length > 0 ? phoneNumbers : [phone])].filter(Boolean)
}
