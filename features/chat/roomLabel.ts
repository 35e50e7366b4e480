import type { Room } from './chatRecords'

/** "Public room" is the service's word for what the user knows as a channel. */
export const withChannels = (text: string) =>
  text.replace(/\bPublic room\b/g, 'Channel').replace(/\bpublic room\b/g, 'channel')

/** What a room is called: a direct one after its other members. */
export function roomLabelOf(
  { id, type, name, usersIds = [] }: Pick<Room, 'id' | 'type' | 'name' | 'usersIds'>,
  ownUuid: string | undefined,
  getUserDisplayName: (uuid: string) => string,
): string {
  const others = type === 'direct' ? usersIds.filter(uuid => uuid && uuid !== ownUuid) : []
  return others.map(getUserDisplayName).join(', ') || name || `Room ${id}`
}
