import type { Contact } from './contactRecords'

/** Every number of a contact, each once; the first is the main one. */
export function contactNumbers({ phoneNumbers, phone }: Pick<Contact, 'phoneNumbers' | 'phone'>): string[] {
  return [...new Set(phoneNumbers.length > 0 ? phoneNumbers : [phone])].filter(Boolean)
}
