/*
 * Decides who may do what, from a list of records that each give one permission to one member. The
 * list starts with all permissions for everybody; require checks against it and throws when the
 * permission is missing. Administrators pass whatever the list says, and the routes that show or
 * change the list are theirs alone. After a change the member concerned, and nobody else, is sent
 * the names they now have.
 */
import type { Directory, Member } from '../directory.ts'
import { paged } from '../lists.ts'
import type { Realtime } from '../realtime.ts'
import { type Exchange, invalid, notFound, Refusal, type WebServer } from '../webServer.ts'

/**
 * Groups the names by entity, for example task with task.create, task.read, task.update and
 * task.delete; flattened below, that makes twelve.
 */
const catalog = Object.fromEntries(
  ['task', 'status', 'workspace'].map(entity => [
    entity,
    ['create', 'read', 'update', 'delete'].map(action => `${entity}.${action}`),
  ]),
)
const allPermissions = Object.values(catalog).flat()

const isAdministrator = ({ roles }: Member) =>
  roles.some(role => role === 'ROLE_ADMIN' || role === 'ROLE_COMPANY_ADMIN')

/** What each member may do with boards, columns and tasks. At first everybody may everything; administrators always. */
export class Grants {
  #grants: { id: string; userUuid: string; permission: string }[]
  readonly #notifier: Realtime

  constructor(directory: Directory, notifier: Realtime) {
    this.#notifier = notifier
    this.#grants = directory.members.flatMap(({ uuid }) =>
      allPermissions.map(permission => ({ id: crypto.randomUUID(), userUuid: uuid, permission })),
    )
  }

  /** Leaves a member these permissions alone, as an administrator does it elsewhere. */
  set({ uuid }: Member, permissions: readonly string[]): void {
    // Everything the member had is dropped first, so an empty list of permissions leaves them with
    // none.
    const others = this.#grants.filter(({ userUuid }) => userUuid !== uuid)
    const own = permissions.map(permission => ({ id: crypto.randomUUID(), userUuid: uuid, permission }))
    this.#grants = [...others, ...own]
    this.#tell(uuid)
  }

  /** Refuses what the member may not do. */
  require(user: Member, permission: string): void {
    if (!this.#of(user).includes(permission)) throw new Refusal(403, 'Access Denied.')
  }

  serve(web: WebServer): void {
    const administrate = (exchange: Exchange) => {
      if (!isAdministrator(exchange.user)) throw new Refusal(403, 'Access Denied.')
    }
    web.on('GET /api/permissions', () => catalog)
    web.on('GET /api/permissions/me', ({ user }) => this.#of(user))
    web.on('GET /api/user_permissions', exchange => {
      administrate(exchange)
      return paged(exchange, this.#grants)
    })
    web.on('POST /api/user_permissions', exchange => {
      administrate(exchange)
      const { userUuid, permission } = exchange.body
      if (!allPermissions.includes(permission)) throw invalid('permission', 'There is no such permission.')
      const known = this.#grants.find(grant => grant.userUuid === userUuid && grant.permission === permission)
      // Keeps a member from holding the same permission twice, so deleting one record is enough to
      // take it away.
      if (known) throw invalid('permission', 'The user has this permission already.')
      const grant = { id: crypto.randomUUID(), userUuid, permission }
      this.#grants.push(grant)
      exchange.afterwards(() => this.#tell(userUuid))
      return grant
    })
    web.on('DELETE /api/user_permissions/:id', exchange => {
      administrate(exchange)
      const grant = this.#grants.find(({ id }) => id === exchange.params.id)
      if (!grant) throw notFound()
      this.#grants = this.#grants.filter(other => other !== grant)
      // The record is already out of the list by then, but the closure still holds it and knows
      // whom to tell.
      exchange.afterwards(() => this.#tell(grant.userUuid))
    })
  }

  #of(user: Member): string[] {
    // Administrators get the full list without a look at their records.
    return isAdministrator(user) ? allPermissions : this.#namesOf(user.uuid)
  }

  #namesOf(uuid: string): string[] {
    return this.#grants.filter(({ userUuid }) => userUuid === uuid).map(({ permission }) => permission)
  }

  #tell(uuid: string): void {
    // Sends the complete list as it stands now, not the difference.
    this.#notifier.send('permission.changed', { permissions: this.#namesOf(uuid) }, [uuid])
  }
}
