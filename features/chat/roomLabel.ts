import type { Room } from './chatRecords'

/** What a room is called: a direct one after its other members. */
export function roomLabelOf(
  { id, type, name, usersIds = [] }: Pick<Room, 'id' | 'type' | 'name' | 'usersIds'>,
  ownUuid: string | undefined,
  getUserDisplayName: (uuid: string) => string,
): string {
  const others = type === 'direct' ? usersIds.filter(uuid => uuid && uuid !== ownUuid) : []
  return others.map(getUserDisplayName).join(', ') || name || `Room ${id}`
}
