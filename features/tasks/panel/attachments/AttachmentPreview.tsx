import { LoaderCircle } from 'lucide-react'
import { useCallback, useEffect, useState } from 'react'
import { cn } from '@/core/cn'
import { Button } from '@/ui/controls/Button'
import { FileTypeBadge } from '@/ui/media/FileTypeBadge'
import { useFile, useObjectUrl } from '@/ui/media/files'
import { LazyPlayer } from '@/ui/media/LazyPlayer'
import { PdfFrame } from '@/ui/media/PdfFrame'
import type { PlayerControl } from '@/ui/media/Player'
import { usePan } from '@/ui/media/usePan'
import type { useZoom } from '@/ui/media/useZoom'
import { WordPages } from '@/ui/media/WordPages'
import type { TaskAttachment } from '../../taskRecords'
import { taskAttachmentUrl, tasksClient } from '../../tasksClient'
import { downloadTaskAttachment, fetchFile, fetchThumbnail } from './attachmentFiles'
import { attachmentPreviewKind, MAX_FETCHED_SIZE } from './previewKind'

type Zoom = ReturnType<typeof useZoom>

interface PreviewProps {
  file: TaskAttachment
}

/** One file, in the form that suits its kind. Mount another one for another file. */
export function AttachmentPreview({ file, zoom }: PreviewProps & { zoom: Zoom }) {
  switch (attachmentPreviewKind(file)) {
    case 'image':
      return <ImagePreview file={file} zoom={zoom} />
    case 'pdf':
      return <PdfPreview file={file} />
    case 'docx':
      return <DocumentPreview file={file} />
    case 'text':
      return <TextPreview file={file} />
    case 'video':
      return <MediaPreview file={file} kind="video" />
    case 'audio':
      return <MediaPreview file={file} kind="audio" />
    default:
      return <NoPreview file={file} />
  }
}

interface NoPreviewProps extends PreviewProps {
  message?: string
}

const NoPreview = ({ file, message = 'No preview available for this file type.' }: NoPreviewProps) => (
  <div className="flex flex-col items-center gap-4 text-center text-muted-foreground">
    <FileTypeBadge file={file} large />
    <p>{message}</p>
    <Button
      type="button"
      variant="outline"
      size="sm"
      onClick={() => void downloadTaskAttachment(file)}
      className="text-foreground"
    >
      Download
    </Button>
  </div>
)

const PreviewLoading = ({ share = 0 }: { share?: number }) => (
  <div role="status" className="flex flex-col items-center gap-2 text-muted-foreground tabular-nums">
    <LoaderCircle aria-label="Loading" className="size-6 animate-spin" />
    {share > 0 && `${Math.round(share * 100)}%`}
  </div>
)

function ImagePreview({ file, zoom }: PreviewProps & { zoom: Zoom }) {
  const whole = useFile(file.url, fetchFile)
  const thumbnail = useFile(file.thumbnailUrl, fetchThumbnail)
  const address = useObjectUrl(whole.state === 'there' ? whole.file : null)
  const blurred = useObjectUrl(thumbnail.state === 'there' ? thumbnail.file : null)
  const [isBroken, setBroken] = useState(false)
  const { offset, canPan, isPanning, handlers } = usePan(zoom.factor)
  if (whole.state === 'failed' || isBroken) {
    return <NoPreview file={file} message="The image could not be loaded." />
  }
  if (!address) {
    return blurred ? (
      <img src={blurred} alt="" className="h-full max-w-full object-contain blur-md" />
    ) : (
      <PreviewLoading />
    )
  }
  return (
    <img
      src={address}
      alt={file.name}
      draggable={false}
      onError={() => setBroken(true)}
      onDoubleClick={zoom.toggle}
      {...handlers}
      style={{ transform: `translate(${offset.x}px, ${offset.y}px) scale(${zoom.factor})` }}
      className={cn(
        'max-h-full max-w-full touch-none object-contain select-none',
        !isPanning && 'transition-transform',
        canPan ? 'cursor-grab active:cursor-grabbing' : 'cursor-zoom-in',
      )}
    />
  )
}

function PdfPreview({ file }: PreviewProps) {
  const fetched = useFile(file.url, fetchFile)
  if (fetched.state === 'loading') return <PreviewLoading />
  if (fetched.state === 'failed') return <NoPreview file={file} message="The document could not be loaded." />
  return <PdfFrame file={fetched.file} name={file.name} />
}

const DocumentPreview = ({ file }: PreviewProps) => (
  <WordPages
    read={async () => (await fetchFile(file.url)).arrayBuffer()}
    waiting={<PreviewLoading />}
    unreadable={<NoPreview file={file} message="The document could not be rendered." />}
  />
)

function TextPreview({ file }: PreviewProps) {
  const fetched = useFile(file.url, fetchFile)
  const blob = fetched.state === 'there' ? fetched.file : null
  const [text, setText] = useState<string | null>(null)
  useEffect(() => void blob?.text().then(setText), [blob])
  if (fetched.state === 'failed') return <NoPreview file={file} message="The file could not be loaded." />
  if (text === null) return <PreviewLoading />
  return (
    <pre className="h-full w-full max-w-4xl overflow-y-auto rounded-lg bg-white p-6 font-mono text-xs/5 wrap-anywhere whitespace-pre-wrap text-black">
      {text}
    </pre>
  )
}

const audioControls: PlayerControl[] = ['play', 'progress', 'time', 'duration', 'mute', 'volume', 'speed']
const videoControls: PlayerControl[] = [...audioControls, 'pictureInPicture', 'fullscreen']

interface MediaPreviewProps extends PreviewProps {
  kind: 'audio' | 'video'
}

function MediaPreview({ file, kind }: MediaPreviewProps) {
  const isStreamed = file.size > MAX_FETCHED_SIZE
  const [share, setShare] = useState(0)
  const fetchWithShare = useCallback((url: string) => tasksClient.fetchTaskAttachmentBlob(url, setShare), [])
  const fetched = useFile(isStreamed ? null : file.url, fetchWithShare)
  const address = useObjectUrl(fetched.state === 'there' ? fetched.file : null)
  const [isBroken, setBroken] = useState(false)
  const src = isStreamed ? taskAttachmentUrl(file.url) : address
  if (fetched.state === 'failed' || isBroken) {
    return <NoPreview file={file} message="This file cannot be played here." />
  }
  if (!src) return <PreviewLoading share={share} />
  const player = (
    <LazyPlayer
      kind={kind}
      src={src}
      controls={kind === 'video' ? videoControls : audioControls}
      preload="auto"
      autoPlay
      onError={() => setBroken(true)}
      className={kind === 'video' ? 'max-h-full w-full max-w-5xl' : 'w-full max-w-lg'}
    />
  )
  if (kind === 'video') return player
  return (
    <div className="flex w-full flex-col items-center gap-6">
      <FileTypeBadge file={file} large />
      {player}
    </div>
  )
}
