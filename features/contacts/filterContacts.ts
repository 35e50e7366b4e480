import type { Contact } from './contactRecords'

export type SortOrder = 'asc' | 'desc'

const collator = new Intl.Collator()

/** Equal names keep their order either way. */
export function sortByName(contacts: readonly Contact[], order: SortOrder): Contact[] {
  const direction = order === 'asc' ? 1 : -1
  return contacts.toSorted((one, other) => direction * collator.compare(one.name, other.name))
}

/** Keeps what matches the search and carries one of the tags, if there are any. */
export function filterContacts(
  contacts: readonly Contact[],
  searchQuery: string,
  tags: readonly string[],
): Contact[] {
  const query = searchQuery.trim().toLowerCase()
  return contacts.filter(
    ({ name, email, company, phone, tags: carried }) =>
      [name.toLowerCase(), email.toLowerCase(), company.toLowerCase(), phone].some(t => t.includes(query)) &&
      (tags.length === 0 || carried.some(tag => tags.includes(tag))),
  )
}
