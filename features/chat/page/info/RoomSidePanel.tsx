import { Later } from '@/ui/Later'
import type { Room } from '../../chatRecords'

/** Only one of them is open at a time. */
export type SidePanelName = 'members' | 'files' | 'info'

const panels = {
  members: async () => ({ default: (await import('./RoomMembersPanel')).RoomMembersPanel }),
  files: async () => ({ default: (await import('./RoomFilesPanel')).RoomFilesPanel }),
  info: async () => ({ default: (await import('./RoomInfoPanel')).RoomInfoPanel }),
}

interface RoomSidePanelProps {
  name: SidePanelName
  room: Room
  onClose(): void
}

/** What is open beside the messages. It stays while another room opens, and tells of that one. */
export function RoomSidePanel({ name, room, onClose }: RoomSidePanelProps) {
  return <Later key={name} load={panels[name]} room={room} onClose={onClose} />
}
