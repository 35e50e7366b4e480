import { ChevronLeft, ChevronRight, Download, LoaderCircle, X } from 'lucide-react'
import { type ReactNode, useEffect, useEffectEvent, useMemo, useState } from 'react'
import { cn } from '@/core/cn'
import { Button } from '@/ui/controls/Button'
import { IconButton } from '@/ui/controls/IconButton'
import { formatAttachmentSize, useObjectUrl } from '@/ui/media/files'
import { Dialog, DialogContent, DialogDescription, DialogTitle } from '@/ui/overlays/Dialog'
import { type NoteAttachment, noteAttachmentKind } from '../noteRecords'
import { notesApi } from '../notesClient'
import { downloadAttachment, useFile } from './attachmentFiles'
import { TypeBadge } from './TypeBadge'

interface NoteAttachmentViewerProps {
  /** Pictures and PDF files. */
  files: readonly NoteAttachment[]
  index: number
  onIndexChange(index: number): void
  onClose(): void
}

const buttonClass = 'size-9 text-foreground hover:bg-foreground/12 [&_svg:not([class*=size-])]:size-5'

/** One file over the whole window; arrows go round through the others. */
export function NoteAttachmentViewer(props: NoteAttachmentViewerProps) {
  const { files, onIndexChange, onClose } = props
  // A colleague may have taken files off the note meanwhile.
  const index = Math.min(props.index, files.length - 1)
  const file = files[index]
  const closeIfEmpty = useEffectEvent(() => {
    if (!file) onClose()
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: looks again at every other list
  useEffect(() => closeIfEmpty(), [files.length])

  const step = (by: number) => {
    if (files.length > 1) onIndexChange((index + by + files.length) % files.length)
  }
  const followKey = useEffectEvent(({ key }: KeyboardEvent) => {
    if (key === 'ArrowRight') step(1)
    if (key === 'ArrowLeft') step(-1)
  })
  useEffect(() => {
    window.addEventListener('keydown', followKey)
    return () => window.removeEventListener('keydown', followKey)
  }, [])

  if (!file) return null
  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent
        showCloseButton={false}
        className="dark inset-0 z-100 flex h-full w-full max-w-none translate-x-0 translate-y-0 flex-col gap-0 rounded-none bg-sidebar p-0 text-foreground shadow-none ring-0 dark:bg-sidebar"
      >
        <header className="flex h-12 shrink-0 items-center gap-3 px-4">
          <DialogTitle className="min-w-0 truncate text-ui">{file.name}</DialogTitle>
          <DialogDescription className="shrink-0 text-xs tabular-nums">
            {formatAttachmentSize(file.size)}
          </DialogDescription>
          <span className="flex-1" />
          {files.length > 1 && (
            <span className="shrink-0 text-xs text-muted-foreground tabular-nums">
              {index + 1} / {files.length}
            </span>
          )}
          <IconButton label="Download" onClick={() => downloadAttachment(file)} className={buttonClass}>
            <Download />
          </IconButton>
          <IconButton label="Close" onClick={onClose} className={buttonClass}>
            <X />
          </IconButton>
        </header>
        <div className="flex min-h-0 flex-1 items-center justify-center gap-2 px-3 pb-4">
          {files.length > 1 && (
            <StepButton label="Previous attachment" onClick={() => step(-1)}>
              <ChevronLeft />
            </StepButton>
          )}
          <div className="flex size-full min-w-0 items-center justify-center">
            <FileView key={file.url} file={file} />
          </div>
          {files.length > 1 && (
            <StepButton label="Next attachment" onClick={() => step(1)}>
              <ChevronRight />
            </StepButton>
          )}
        </div>
      </DialogContent>
    </Dialog>
  )
}

function StepButton(props: { label: string; onClick(): void; children: ReactNode }) {
  return <IconButton {...props} className={cn(buttonClass, 'max-sm:size-8')} />
}

function FileView({ file }: { file: NoteAttachment }) {
  const isPdf = noteAttachmentKind(file) === 'pdf'
  const fetched = useFile(file.url, notesApi.fetchNoteAttachmentBlob)
  const bytes = fetched.state === 'there' ? fetched.file : null
  // The frame would run bytes of another type as a page of this program.
  const shown = useMemo(
    () => bytes && (isPdf ? new Blob([bytes], { type: 'application/pdf' }) : bytes),
    [bytes, isPdf],
  )
  const address = useObjectUrl(shown)
  const [isBroken, setBroken] = useState(false)

  if (fetched.state === 'failed' || isBroken) {
    return (
      <div className="flex flex-col items-center gap-4 text-center text-muted-foreground">
        <TypeBadge file={file} isLarge />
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
  if (!address) {
    return <LoaderCircle aria-label="Loading" className="size-6 animate-spin text-muted-foreground" />
  }
  return isPdf ? (
    <iframe src={address} title={file.name} className="size-full max-w-5xl rounded-lg border-0 bg-white" />
  ) : (
    <img
      src={address}
      alt={file.name}
      draggable={false}
      onError={() => setBroken(true)}
      className="max-h-full max-w-full object-contain"
    />
  )
}
