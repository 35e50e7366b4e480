import { Music } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { Button } from '@/ui/controls/Button'
import { ChatMediaPlayer } from '@/ui/media/ChatMediaPlayer'
import { useZoom } from '@/ui/media/useZoom'
import { ViewerFrame } from '@/ui/media/ViewerFrame'
import type { Point } from '@/ui/overlays/usePointerPlace'
import { attachmentUrl, downloadAttachment, openAttachment } from '../../attachmentFiles'
import type { GalleryItem } from '../../attachments'
import { DocumentViewer } from './DocumentViewer'
import { FileBadge } from './FileBadge'
import { Picture } from './Picture'
import { ViewerFooter } from './ViewerFooter'

interface AttachmentGroupViewerProps {
  items: readonly GalleryItem[]
  /** Of several. */
  index?: number
  onIndexChange?(index: number): void
  onClose(): void
  /** Told where the user asked for it. */
  onForward?(point: Point): void
  isDownloadable?: boolean
}

const isDocument = (item: GalleryItem | undefined) => item?.kind === 'pdf' || item?.kind === 'docx'

/** The files of a message, or of a room, one at a time over the whole window. */
export function AttachmentGroupViewer(props: AttachmentGroupViewerProps) {
  const { items, index = 0, onIndexChange, onClose, onForward, isDownloadable } = props
  const item = items[index]
  const zoom = useZoom(`${index} ${item?.url}`)
  // Whoever opens a document wants to read it; whoever comes past it may. It opens second, and so lies above.
  const [isReading, setReading] = useState(false)
  const readFirst = useEffectEvent(() => setReading(isDocument(item)))
  useEffect(() => readFirst(), [])
  if (!item) return null
  const isImage = item.kind === 'image'
  const isAlone = items.length === 1
  return (
    <ViewerFrame
      title={`${isAlone && isImage ? 'Image' : 'Attachment'} preview: ${item.name}`}
      index={index}
      count={items.length}
      onIndexChange={onIndexChange}
      onClose={onClose}
      tools={isImage && zoom.buttons}
      onKey={isImage ? zoom.onKey : undefined}
      onWheel={isImage ? zoom.onWheel : undefined}
      footer={<ViewerFooter item={item} isDownloadable={isDownloadable} onForward={onForward} />}
    >
      <Shown key={item.url} item={item} factor={zoom.factor} onRead={() => setReading(true)} />
      {isReading && isDocument(item) && (
        <DocumentViewer
          {...item}
          type={item.kind === 'pdf' ? 'pdf' : 'docx'}
          onClose={() => (isAlone ? onClose() : setReading(false))}
        />
      )}
    </ViewerFrame>
  )
}

interface ShownProps {
  item: GalleryItem
  factor: number
  onRead(): void
}

function Shown({ item, factor, onRead }: ShownProps) {
  const { kind, name } = item
  const url = attachmentUrl(item.url)
  const player = { url, autoPlay: true, onDownload: () => void downloadAttachment(item) }
  if (kind === 'video')
    return <ChatMediaPlayer type="video" className="max-h-full w-full max-w-4xl" {...player} />
  if (kind === 'audio') {
    return (
      <div className="flex w-full max-w-md flex-col items-center gap-5">
        <Music className="size-16 text-muted-foreground" />
        <p className="max-w-full truncate text-title">{name}</p>
        <ChatMediaPlayer type="audio" className="w-full" {...player} />
      </div>
    )
  }
  const tile = (
    <div className="flex max-w-sm flex-col items-center gap-5 rounded-xl bg-card p-8 text-center ring-1 ring-border">
      <FileBadge name={name} isLarge />
      <p className="max-w-full wrap-anywhere text-title">{name}</p>
      {kind === 'image' && <p className="text-muted-foreground">The picture could not be loaded.</p>}
      <div className="flex gap-2">
        <Button size="sm" onClick={() => (isDocument(item) ? onRead() : openAttachment(item))}>
          Open file
        </Button>
        <Button size="sm" variant="secondary" onClick={() => void downloadAttachment(item)}>
          Download
        </Button>
      </div>
    </div>
  )
  if (kind !== 'image') return tile
  return (
    <Picture
      url={url}
      alt={name}
      draggable={false}
      style={{ scale: factor }}
      className="max-h-full max-w-full object-contain select-none"
    >
      {tile}
    </Picture>
  )
}
