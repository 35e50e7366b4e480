import { iri } from '@/core/services/jsonLd'
import type { Contact } from '../contactRecords'
import { useContactsStore } from '../contactsStore'

/** Shows a change of the address book in the list, and wherever people are named by their number. */
export async function refreshContacts(): Promise<void> {
  const { fetchContacts, fetchGroupedContacts } = useContactsStore.getState()
  await Promise.all([fetchContacts(), fetchGroupedContacts()])
}

export const tagIris = (ids: readonly number[]): string[] => ids.map(id => iri('tags', id))

/**
 * The chosen tags of a contact as it is saved: with those it carries beyond the ones on offer,
 * which may be a part of all, or none when they did not load.
 */
export function chosenTagIris(contact: Pick<Contact, 'tagIds'>, chosen: readonly number[]): string[] {
  const offered = new Set(useContactsStore.getState().tags.map(({ id }) => id))
  return tagIris([...chosen, ...contact.tagIds.filter(id => !offered.has(id))])
}
