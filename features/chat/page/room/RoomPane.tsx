import { MessageSquare } from 'lucide-react'
import { useAuthStore } from '@/core/session/session'
import { useUsersStore } from '@/features/directory/usersStore'
import type { Room } from '../../chatRecords'
import { RoomAvatar } from '../../RoomAvatar'
import { roomLabelOf } from '../../roomLabel'

/** The open room. */
export function RoomPane({ room }: { room: Room | null }) {
  const ownUuid = useAuthStore(s => s.user?.uuid)
  // The names of direct rooms follow the directory.
  useUsersStore(s => s.usersByUuid)
  if (!room) {
    return (
      <div className="flex flex-1 flex-col items-center justify-center gap-3 text-muted-foreground">
        <MessageSquare className="size-6" />
        No conversation selected
      </div>
    )
  }
  const name = roomLabelOf(room, ownUuid, useUsersStore.getState().getUserDisplayName)
  return (
    <div className="flex flex-1 flex-col items-center justify-center gap-3">
      <RoomAvatar room={room} name={name} size="2xl" />
      <h2 className="text-[15px] font-semibold">{name}</h2>
    </div>
  )
}
