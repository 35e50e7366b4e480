import { iri } from '@/core/jsonLd'
import { useContactsStore } from './contactsStore'

/** Shows a change of the address book in the list, and wherever people are named by their number. */
export async function refreshContacts(): Promise<void> {
  const { fetchContacts, fetchGroupedContacts } = useContactsStore.getState()
  await Promise.all([fetchContacts(), fetchGroupedContacts()])
}

export const tagIris = (ids: readonly number[]): string[] => ids.map(id => iri('tags', id))
