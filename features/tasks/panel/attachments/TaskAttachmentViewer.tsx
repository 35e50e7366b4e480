import { Download } from 'lucide-react'
import { useEffect } from 'react'
import { useUsersStore } from '@/features/directory/usersStore'
import { formatAttachmentSize } from '@/ui/media/files'
import { useZoom } from '@/ui/media/useZoom'
import { ViewerButton, ViewerFrame } from '@/ui/media/ViewerFrame'
import type { TaskAttachment } from '../../taskRecords'
import { formatTaskTimestamp } from '../formatTaskTimestamp'
import { AttachmentPreview } from './AttachmentPreview'
import { downloadTaskAttachment } from './attachmentFiles'
import { attachmentPreviewKind } from './previewKind'

interface TaskAttachmentViewerProps {
  attachments: readonly TaskAttachment[]
  index: number
  /** Told null to close. */
  onIndexChange(index: number | null): void
}

/** A task's files over the whole window, one at a time. */
export function TaskAttachmentViewer({ attachments, index, onIndexChange }: TaskAttachmentViewerProps) {
  const file = attachments[index]
  const zoom = useZoom(file?.id)
  const uploader = useUsersStore(s => s.usersByUuid && s.getUserDisplayName(file?.uploaderUuid ?? ''))
  // The file may have been deleted elsewhere.
  const last = attachments.length - 1
  useEffect(() => {
    if (!file) onIndexChange(last < 0 ? null : last)
  }, [file, last, onIndexChange])

  if (!file) return null
  const isImage = attachmentPreviewKind(file) === 'image'
  const facts = [formatAttachmentSize(file.size), uploader, formatTaskTimestamp(file.createdAt)]
  return (
    <ViewerFrame
      title={file.name}
      heading={
        <div className="min-w-0">
          <div className="truncate font-semibold">{file.name}</div>
          <div className="truncate text-2xs text-muted-foreground tabular-nums">{facts.join(' · ')}</div>
        </div>
      }
      tools={
        <>
          {isImage && zoom.buttons}
          <ViewerButton label="Download" onClick={() => void downloadTaskAttachment(file)}>
            <Download />
          </ViewerButton>
        </>
      }
      index={index}
      count={attachments.length}
      onIndexChange={onIndexChange}
      onKey={isImage ? zoom.onKey : undefined}
      onWheel={isImage ? zoom.onWheel : undefined}
      onClose={() => onIndexChange(null)}
    >
      <AttachmentPreview key={file.id} file={file} zoom={zoom} />
    </ViewerFrame>
  )
}
