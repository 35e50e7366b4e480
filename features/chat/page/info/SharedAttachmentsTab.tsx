import { File, Image, type LucideIcon, Music, Play } from 'lucide-react'
import { useState } from 'react'
import { attachmentUrl } from '../../attachmentFiles'
import type { GalleryItem } from '../../attachments'
import { AttachmentCard } from '../files/AttachmentCard'
import { AttachmentGroupViewer } from '../files/AttachmentGroupViewer'
import { FileBadge } from '../files/FileBadge'
import { Picture } from '../files/Picture'
import { LoadMore } from './LoadMore'
import type { SharedFiles } from './useRoomAttachments'

type SharedKind = 'media' | 'files' | 'audio'

const emptyTabs: Record<SharedKind, { icon: LucideIcon; text: string }> = {
  media: { icon: Image, text: 'No photos or videos yet' },
  files: { icon: File, text: 'No files yet' },
  audio: { icon: Music, text: 'No audio yet' },
}

interface SharedAttachmentsTabProps {
  kind: SharedKind
  /** Of this kind, as far as they are loaded. */
  items: readonly GalleryItem[]
  shared: SharedFiles
}

/** What was shared in a room of one kind; pictures and films as tiles. */
export function SharedAttachmentsTab({ kind, items, shared }: SharedAttachmentsTabProps) {
  const [opened, setOpened] = useState<number | null>(null)
  const { icon: Icon, text } = emptyTabs[kind]
  return (
    <>
      {items.length === 0 ? (
        !shared.isLoading &&
        !shared.hasFailed && (
          <p className="flex flex-col items-center gap-2 py-8 text-muted-foreground">
            <Icon className="size-6" />
            {text}
          </p>
        )
      ) : kind === 'media' ? (
        <ul data-testid="shared-media-grid" className="grid grid-cols-3 gap-1">
          {items.map((item, index) => (
            <li key={index}>
              <SharedMediaTile item={item} onOpen={() => setOpened(index)} />
            </li>
          ))}
        </ul>
      ) : (
        <ul data-testid={`shared-${kind}-list`} className="flex flex-col gap-1.5">
          {items.map((item, index) => (
            <li key={index}>
              <AttachmentCard {...item} onOpen={() => setOpened(index)} />
            </li>
          ))}
        </ul>
      )}
      <LoadMore {...shared} />
      {opened !== null && (
        <AttachmentGroupViewer
          items={items}
          index={opened}
          onIndexChange={setOpened}
          onClose={() => setOpened(null)}
        />
      )}
    </>
  )
}

function SharedMediaTile({ item, onOpen }: { item: GalleryItem; onOpen(): void }) {
  const isVideo = item.kind === 'video'
  const fillClass = 'size-full object-cover'
  return (
    <button
      type="button"
      title={item.name}
      aria-label={item.name}
      onClick={onOpen}
      className="relative flex aspect-square w-full items-center justify-center overflow-hidden rounded-md bg-muted outline-none focus-visible:ring-[3px] focus-visible:ring-ring/50"
    >
      {isVideo && !item.thumbnailUrl ? (
        <video src={attachmentUrl(item.url)} preload="metadata" muted className={fillClass} />
      ) : (
        <Picture url={item.thumbnailUrl || item.url} alt="" className={fillClass}>
          <FileBadge name={item.name} />
        </Picture>
      )}
      {isVideo && (
        <span className="absolute inset-0 m-auto flex size-8 items-center justify-center rounded-full bg-black/55 text-white">
          <Play className="size-4 fill-current" />
        </span>
      )}
    </button>
  )
}
