const entities = ['task', 'status', 'workspace']
const actions = ['create', 'read', 'update', 'delete']

export interface PermissionGroup {
  /** With a capital. */
  entity: string
  permissions: readonly { name: string; action: string }[]
}

/** The grid's columns: the service's catalogue, or what is known of it until it comes. */
export function permissionGroups(
  catalog: Readonly<Record<string, readonly string[]>> | null,
): PermissionGroup[] {
  return entities.flatMap(entity => {
    const names = catalog ? (catalog[entity] ?? []) : actions.map(action => `${entity}.${action}`)
    const permissions = names
      .map(name => ({ name, action: name.split('.')[1] ?? name }))
      .sort((a, b) => actions.indexOf(a.action) - actions.indexOf(b.action))
    return permissions.length > 0
      ? [{ entity: entity.charAt(0).toUpperCase() + entity.slice(1), permissions }]
      : []
  })
}
