import type { GroupedContacts } from './contactRecords'

export interface MentionCandidate {
  id: string
  name: string
  avatar: string | null
  /** The name as a search compares it. */
  searched: string
}

/** Sorting thousands of names takes a moment: it is done once for each address book. */
const prepared = new WeakMap<GroupedContacts, MentionCandidate[]>()
const byName = new Intl.Collator().compare

/** Everybody in the address book who has a name, each once, by name. */
export function mentionCandidates(groups: GroupedContacts): readonly MentionCandidate[] {
  const known = prepared.get(groups)
  if (known) return known
  const contacts = Object.values(groups).flatMap(group => Object.values(group))
  const candidates = [...new Map(contacts.map(contact => [contact.id, contact])).values()]
    .map(({ id, firstName, lastName, companyName, avatar }) => {
      const name = `${firstName ?? ''} ${lastName ?? ''}`.trim() || (companyName ?? '')
      return { id: String(id), name, avatar, searched: name.toLowerCase() }
    })
    .filter(({ name }) => name)
    .sort((one, other) => byName(one.name, other.name))
  prepared.set(groups, candidates)
  return candidates
}
