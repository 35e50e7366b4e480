import { Download, EllipsisVertical, Forward } from 'lucide-react'
import { ViewerButton } from '@/ui/media/ViewerFrame'
import type { Point } from '@/ui/overlays/usePointerPlace'
import { downloadAttachment } from '../../attachmentFiles'
import type { GalleryItem } from '../../attachments'
import { sentLine } from './sentLine'

interface ViewerFooterProps {
  item: GalleryItem
  isDownloadable?: boolean
  onForward?(point: Point): void
}

/** Who sent the file and when, and what can be done with it. */
export function ViewerFooter({ item, isDownloadable = true, onForward }: ViewerFooterProps) {
  const { senderName, sentAt, name, caption } = item
  const sent = sentLine(sentAt)
  return (
    <footer className="flex shrink-0 items-center gap-3 px-4 pb-3">
      <div className="min-w-0 flex-1">
        <div className="truncate font-medium">{senderName || (!sent && name)}</div>
        {sent && <div className="truncate text-xs text-muted-foreground">{sent}</div>}
        {caption?.trim() && (
          <div dir="auto" className="line-clamp-3 italic">
            {caption}
          </div>
        )}
      </div>
      {isDownloadable && (
        <ViewerButton label="Download" onClick={() => void downloadAttachment(item)}>
          <Download />
        </ViewerButton>
      )}
      {onForward && (
        <ViewerButton
          label="Forward"
          onClick={({ clientX, clientY }) => onForward({ x: clientX, y: clientY })}
        >
          <Forward />
        </ViewerButton>
      )}
      <ViewerButton label="More options" disabled onClick={() => {}}>
        <EllipsisVertical />
      </ViewerButton>
    </footer>
  )
}
