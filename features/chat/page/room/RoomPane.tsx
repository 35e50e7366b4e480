import { useState } from 'react'
import type { Room } from '../../chatRecords'
import { RoomSidePanel, type SidePanelName } from '../info/RoomSidePanel'
import { RoomComposer } from './RoomComposer'
import { RoomHeader } from './RoomHeader'
import { RoomMessages } from './RoomMessages'
import { RoomSearch } from './RoomSearch'
import { StartPanel } from './StartPanel'

/** The open room. */
export function RoomPane({ room }: { room: Room | null }) {
  /** The room that is searched; another one begins without a search. */
  const [searchedId, setSearchedId] = useState<string | null>(null)
  /** Stays open while another room opens. */
  const [panel, setPanel] = useState<SidePanelName | null>(null)
  if (!room) return <StartPanel />
  const isSearching = searchedId === room.id
  return (
    <div className="@container relative flex min-w-0 flex-1">
      <div className="flex min-w-0 flex-1 flex-col">
        <RoomHeader
          room={room}
          isSearching={isSearching}
          onToggleSearch={() => setSearchedId(isSearching ? null : room.id)}
          openPanel={panel}
          onTogglePanel={name => setPanel(name === panel ? null : name)}
        />
        {isSearching && <RoomSearch roomId={room.id} onClose={() => setSearchedId(null)} />}
        <RoomMessages key={room.id} room={room} />
        <RoomComposer room={room} />
      </div>
      {panel && <RoomSidePanel name={panel} room={room} onClose={() => setPanel(null)} />}
    </div>
  )
}
