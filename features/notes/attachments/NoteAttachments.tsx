import { Download, LoaderCircle } from 'lucide-react'
import { useRef, useState } from 'react'
import { cn } from '@/core/cn'
import { useNearView } from '@/ui/lists/useNearView'
import { FileTypeBadge } from '@/ui/media/FileTypeBadge'
import { formatAttachmentSize, useFile, useObjectUrl } from '@/ui/media/files'
import { type NoteAttachment, noteAttachmentKind } from '../noteRecords'
import { downloadAttachment, fetchThumbnail } from './attachmentFiles'
import { NoteAttachmentViewer } from './NoteAttachmentViewer'

interface NoteAttachmentsProps {
  attachments: readonly NoteAttachment[]
  className?: string
}

const tileClass =
  'flex h-16 items-center justify-center overflow-hidden rounded-lg bg-foreground/5 ring-1 ring-border ring-inset outline-none transition-colors hover:bg-foreground/8 focus-visible:ring-[3px] focus-visible:ring-ring/50'

/** A note's files: pictures and PDF files open over the window, the others are saved. */
export function NoteAttachments({ attachments, className }: NoteAttachmentsProps) {
  const [openIndex, setOpenIndex] = useState<number | null>(null)
  if (attachments.length === 0) return null
  const viewable = attachments.filter(file => noteAttachmentKind(file) !== 'none')
  return (
    <div className={cn('flex flex-wrap gap-2', className)}>
      {attachments.map((file, index) =>
        noteAttachmentKind(file) === 'none' ? (
          <DownloadTile key={index} file={file} />
        ) : (
          <button
            key={index}
            type="button"
            title={file.name}
            aria-label={file.name}
            onClick={() => setOpenIndex(viewable.findIndex(({ url }) => url === file.url))}
            className={cn(tileClass, 'w-16')}
          >
            {file.thumbnailUrl && noteAttachmentKind(file) === 'image' ? (
              <Thumbnail url={file.thumbnailUrl} file={file} />
            ) : (
              <FileTypeBadge file={file} />
            )}
          </button>
        ),
      )}
      {openIndex !== null && (
        <NoteAttachmentViewer
          files={viewable}
          index={openIndex}
          onIndexChange={setOpenIndex}
          onClose={() => setOpenIndex(null)}
        />
      )}
    </div>
  )
}

function DownloadTile({ file }: { file: NoteAttachment }) {
  return (
    <button
      type="button"
      title={`Download ${file.name}`}
      aria-label={`Download ${file.name}`}
      onClick={() => downloadAttachment(file)}
      className={cn(tileClass, 'w-56 max-w-full justify-start gap-2.5 px-3 text-left')}
    >
      <FileTypeBadge file={file} />
      <span className="min-w-0 flex-1">
        <span className="block truncate text-xs font-medium">{file.name}</span>
        <span className="block text-2xs text-muted-foreground tabular-nums">
          {formatAttachmentSize(file.size)}
        </span>
      </span>
      <Download className="size-3.5 shrink-0 text-muted-foreground" />
    </button>
  )
}

/** A long list of notes fetches only what comes into sight. */
function Thumbnail({ url, file }: { url: string; file: NoteAttachment }) {
  const place = useRef<HTMLSpanElement>(null)
  const thumbnail = useFile(useNearView(place) ? url : null, fetchThumbnail)
  const picture = useObjectUrl(thumbnail.state === 'there' ? thumbnail.file : null)
  const [broken, setBroken] = useState<string | null>(null)
  return (
    <span ref={place} className="flex size-full items-center justify-center">
      {thumbnail.state === 'failed' || (picture && picture === broken) ? (
        <FileTypeBadge file={file} />
      ) : picture ? (
        <img
          src={picture}
          alt=""
          draggable={false}
          onError={() => setBroken(picture)}
          className="size-full object-cover"
        />
      ) : (
        <LoaderCircle className="size-4 animate-spin text-muted-foreground" />
      )}
    </span>
  )
}
