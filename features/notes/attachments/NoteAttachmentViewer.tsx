import { Download, LoaderCircle } from 'lucide-react'
import { useEffect, useEffectEvent } from 'react'
import { Button } from '@/ui/controls/Button'
import { FileTypeBadge } from '@/ui/media/FileTypeBadge'
import { formatAttachmentSize, useFile, useObjectUrl } from '@/ui/media/files'
import { PdfFrame } from '@/ui/media/PdfFrame'
import { ViewerButton, ViewerFrame } from '@/ui/media/ViewerFrame'
import { type NoteAttachment, noteAttachmentKind } from '../noteRecords'
import { notesApi } from '../notesClient'
import { downloadAttachment } from './attachmentFiles'

interface NoteAttachmentViewerProps {
  /** Pictures and PDF files. */
  files: readonly NoteAttachment[]
  index: number
  onIndexChange(index: number): void
  onClose(): void
}

/** One file over the whole window; arrows go round through the others. */
export function NoteAttachmentViewer(props: NoteAttachmentViewerProps) {
  const { files, onIndexChange, onClose } = props
  // A colleague may have taken files off the note meanwhile.
  const index = Math.min(props.index, files.length - 1)
  const file = files[index]
  const isEmpty = !file
  const close = useEffectEvent(onClose)
  useEffect(() => {
    if (isEmpty) close()
  }, [isEmpty])

  if (!file) return null
  return (
    <ViewerFrame
      title={file.name}
      heading={
        <>
          <span className="min-w-0 truncate font-semibold">{file.name}</span>
          <span className="shrink-0 text-xs text-muted-foreground tabular-nums">
            {formatAttachmentSize(file.size)}
          </span>
        </>
      }
      tools={
        <ViewerButton label="Download" onClick={() => downloadAttachment(file)}>
          <Download />
        </ViewerButton>
      }
      index={index}
      count={files.length}
      onIndexChange={onIndexChange}
      onClose={onClose}
    >
      <FileView key={file.url} file={file} />
    </ViewerFrame>
  )
}

function FileView({ file }: { file: NoteAttachment }) {
  const fetched = useFile(file.url, notesApi.fetchNoteAttachmentBlob)
  if (fetched.state === 'failed') {
    return (
      <div className="flex flex-col items-center gap-4 text-center text-muted-foreground">
        <FileTypeBadge file={file} large />
        <p>The file could not be loaded.</p>
        <Button
          variant="outline"
          size="sm"
          onClick={() => downloadAttachment(file)}
          className="text-foreground"
        >
          Download
        </Button>
      </div>
    )
  }
  if (fetched.state === 'loading') {
    return <LoaderCircle aria-label="Loading" className="size-6 animate-spin text-muted-foreground" />
  }
  if (noteAttachmentKind(file) === 'pdf') return <PdfFrame file={fetched.file} name={file.name} />
  return <Picture file={fetched.file} name={file.name} />
}

function Picture({ file, name }: { file: Blob; name: string }) {
  const address = useObjectUrl(file)
  return (
    address && (
      <img src={address} alt={name} draggable={false} className="max-h-full max-w-full object-contain" />
    )
  )
}
