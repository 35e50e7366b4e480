import { type Department, isAdministrator, type User } from '@/core/services/records'
import { userDisplayName } from '@/core/text/text'

/** Everybody in the company, ready to be looked up and listed. */
export interface Directory {
  byName: readonly User[]
  byUuid: ReadonlyMap<string, User>
  byExtension: ReadonlyMap<string, User>
}

const names = new Intl.Collator()

export function directoryOf(users: readonly User[]): Directory {
  const named = users.map(user => ({ user, name: userDisplayName(user) }))
  return {
    byName: named.sort((a, b) => names.compare(a.name, b.name)).map(({ user }) => user),
    // Some records come without a uuid, and some legs too.
    byUuid: new Map(users.flatMap(user => (user.uuid ? [[user.uuid, user]] : []))),
    byExtension: new Map(users.flatMap(user => (user.sipExtension ? [[user.sipExtension, user]] : []))),
  }
}

export type DepartmentsByUser = ReadonlyMap<User, readonly Department[]>

/** Departments name their members by IRI or by uuid. */
export function departmentsByUserOf(
  departments: readonly Department[],
  { byName, byUuid }: Directory,
): DepartmentsByUser {
  const byIri = new Map(byName.map(user => [`/api/users/${user.id}`, user]))
  const found = new Map<User, Department[]>()
  for (const department of departments) {
    const members = department.users?.map(member => byIri.get(member) ?? byUuid.get(member)) ?? []
    for (const user of new Set(members)) {
      if (user) found.set(user, [...(found.get(user) ?? []), department])
    }
  }
  return found
}

/** Ids of those members of a department who are among the users. */
export function memberIdsOf(department: Department | undefined, users: readonly User[]): ReadonlySet<number> {
  const references = new Set(
    department?.users?.map(member => /\/api\/users\/(\d+)/.exec(member)?.[1] ?? member),
  )
  const isMember = ({ id, uuid }: User) => references.has(String(id)) || references.has(uuid)
  return new Set(users.filter(isMember).map(({ id }) => id))
}

/** Tells the lines of the list apart. */
export const keyOf = ({ uuid, id }: User): string => uuid || String(id)

type RoleLabel = 'Admin' | 'Supervisor' | 'Agent'

export function roleLabelOf(user: User): RoleLabel {
  if (isAdministrator(user)) return 'Admin'
  return user.roles?.includes('ROLE_SUPERVISOR') ? 'Supervisor' : 'Agent'
}
