import { useState } from 'react'
import { useFileDrop } from '@/ui/media/takeFiles'
import type { Room } from '../../chatRecords'
import { RoomComposer } from '../composer/RoomComposer'
import { addFiles } from '../composer/roomDrafts'
import { RoomSidePanel, type SidePanelName } from '../info/RoomSidePanel'
import { DropOverlay } from './DropOverlay'
import { ForwardMessageMenu } from './ForwardMessageMenu'
import { PinnedMessageBar } from './PinnedMessageBar'
import { PinnedMessagesView } from './PinnedMessagesView'
import { RoomHeader } from './RoomHeader'
import { RoomMessages } from './RoomMessages'
import { RoomSearch } from './RoomSearch'
import { showPins, useRoomPaneStore } from './roomPaneStore'
import { StartPanel } from './StartPanel'

/** The open room. */
export function RoomPane({ room }: { room: Room | null }) {
  /** The room that is searched; another one begins without a search. */
  const [searchedId, setSearchedId] = useState<string | null>(null)
  /** Stays open while another room opens. */
  const [panel, setPanel] = useState<SidePanelName | null>(null)
  const showsPins = useRoomPaneStore(s => s.showsPins)
  const isLeft = useRoomPaneStore(s => s.leftFor !== null)
  const drop = useFileDrop(files => room && addFiles(room.id, files))
  if (!room) return <StartPanel />
  const isSearching = searchedId === room.id
  return (
    <div
      inert={isLeft}
      className="@container relative flex min-w-0 flex-1 transition-opacity inert:opacity-50 inert:delay-200"
      {...drop.handlers}
    >
      <div className="relative flex min-w-0 flex-1 flex-col">
        {/* Under the pinned messages nothing can be reached. */}
        <div inert={showsPins} className="contents">
          <RoomHeader
            room={room}
            isSearching={isSearching}
            onToggleSearch={() => setSearchedId(isSearching ? null : room.id)}
            openPanel={panel}
            onTogglePanel={name => setPanel(name === panel ? null : name)}
          />
          {isSearching && <RoomSearch roomId={room.id} onClose={() => setSearchedId(null)} />}
          <div className="relative flex min-h-0 flex-1 flex-col">
            <PinnedMessageBar key={`pins of ${room.id}`} onShowAll={() => showPins(true)} />
            <RoomMessages key={room.id} room={room} />
          </div>
          <RoomComposer room={room} />
        </div>
        {showsPins && (
          <PinnedMessagesView showSender={room.type !== 'direct'} onClose={() => showPins(false)} />
        )}
      </div>
      <ForwardMessageMenu />
      {drop.isOver && <DropOverlay />}
      {panel && <RoomSidePanel name={panel} room={room} onClose={() => setPanel(null)} />}
    </div>
  )
}
