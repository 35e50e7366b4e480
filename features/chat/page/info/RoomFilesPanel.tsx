import { File } from 'lucide-react'
import { useEffect, useState } from 'react'
import { formatTimeAs } from '@/core/text/eventTime'
import { SearchField } from '@/ui/controls/SearchField'
import { type AttachmentGroup, groupRoomAttachments } from '../../attachments'
import type { Room } from '../../chatRecords'
import { AttachmentCard } from '../files/AttachmentCard'
import { AttachmentGroupViewer } from '../files/AttachmentGroupViewer'
import { LoadMore } from './LoadMore'
import { SidePanel } from './SidePanel'
import { useRoomAttachments } from './useRoomAttachments'

interface RoomFilesPanelProps {
  room: Room
  onClose(): void
}

/** What was shared in the room, together with what came in the same message. */
export function RoomFilesPanel({ room, onClose }: RoomFilesPanelProps) {
  return (
    <SidePanel title="Files" onClose={onClose}>
      {/* Another room begins without a search. */}
      <Files key={room.id} roomId={room.id} />
    </SidePanel>
  )
}

/** Milliseconds without another key. */
const PAUSE = 300

function Files({ roomId }: { roomId: string }) {
  const [text, setText] = useState('')
  const [search, setSearch] = useState('')
  useEffect(() => {
    const timer = setTimeout(() => setSearch(text), PAUSE)
    return () => clearTimeout(timer)
  }, [text])
  const shared = useRoomAttachments(roomId, search)
  const groups = groupRoomAttachments(shared.files)
  const [opened, setOpened] = useState<{ messageId: string; index: number } | null>(null)
  const openGroup = groups.find(({ messageId }) => messageId === opened?.messageId)

  return (
    <>
      <SearchField
        aria-label="Search files"
        placeholder="Search files..."
        value={text}
        onChange={setText}
        className="mx-4 my-3 shrink-0"
      />
      <div className="min-h-0 flex-1 overflow-y-auto px-4 pb-3">
        <ul className="flex flex-col gap-2">
          {groups.map(group => (
            <FileGroupCard
              key={group.messageId}
              group={group}
              onOpen={index => setOpened({ messageId: group.messageId, index })}
            />
          ))}
        </ul>
        {groups.length === 0 && !shared.isLoading && !shared.hasFailed && (
          <p className="flex flex-col items-center gap-2 py-8 text-muted-foreground">
            <File className="size-6" />
            No files found
          </p>
        )}
        <LoadMore {...shared} />
      </div>
      {opened && openGroup && (
        <AttachmentGroupViewer
          items={openGroup.items}
          index={opened.index}
          onIndexChange={index => setOpened({ ...opened, index })}
          onClose={() => setOpened(null)}
        />
      )}
    </>
  )
}

const day = new Intl.DateTimeFormat('en-US', { month: 'short', day: 'numeric', year: 'numeric' })

interface FileGroupCardProps {
  group: AttachmentGroup
  onOpen(index: number): void
}

function FileGroupCard({ group: { items, sentAt }, onOpen }: FileGroupCardProps) {
  const hasOthers = items.length > 1
  return (
    <li
      data-testid="files-panel-group"
      className="flex flex-col gap-1.5 rounded-lg border border-border p-2 [&_img]:max-w-full"
    >
      {hasOthers && (
        <div className="flex justify-between text-2xs text-muted-foreground">
          <span>{items.length} files</span>
          <span>{formatTimeAs(day, sentAt)}</span>
        </div>
      )}
      {items.map((item, index) => (
        <AttachmentCard key={index} {...item} onOpen={hasOthers ? () => onOpen(index) : undefined} />
      ))}
    </li>
  )
}
