import { useAuthStore } from '@/core/session/session'
import { CompanyUserAvatar, UserAvatar } from '@/features/directory/UserAvatar'
import type { HoverCardSide } from '@/features/directory/UserAvatarTooltip'
import type { AvatarSize } from '@/ui/Avatar'
import type { Room } from './chatRecords'

interface RoomAvatarProps {
  room: Pick<Room, 'id' | 'type' | 'name' | 'avatar' | 'usersIds' | 'roomDepartments'>
  /** Shown instead of the room's own name. */
  name?: string
  size?: AvatarSize
  withPresence?: boolean
  withTooltip?: boolean
  tooltipSide?: HoverCardSide
  className?: string
}

/** The other person of a direct room; else the room's picture or first letter. */
export function RoomAvatar({ room, name = room.name ?? '', size = 'md', ...props }: RoomAvatarProps) {
  const { withPresence, withTooltip, tooltipSide = 'right', className } = props
  const ownUuid = useAuthStore(s => s.user?.uuid)
  const isDirect = room.type === 'direct'
  const other = isDirect && room.usersIds?.find(uuid => uuid && uuid !== ownUuid)
  if (other) {
    const person = { withPresence, withTooltip, tooltipSide }
    return <CompanyUserAvatar uuid={other} size={size} className={className} {...person} />
  }
  const department = room.type === 'department' ? room.roomDepartments?.[0]?.departmentId : undefined
  return (
    <UserAvatar
      name={name}
      imageUrl={room.avatar}
      initials={isDirect ? undefined : [...name.trim()][0]?.toUpperCase()}
      colorSeed={room.id}
      fallbackColor={department?.color ?? undefined}
      size={size}
      className={className}
    />
  )
}
