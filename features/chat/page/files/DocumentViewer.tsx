import { Download } from 'lucide-react'
import { useFile } from '@/ui/media/files'
import { PdfFrame } from '@/ui/media/PdfFrame'
import { ViewerButton, ViewerFrame } from '@/ui/media/ViewerFrame'
import { WordPages } from '@/ui/media/WordPages'
import { downloadAttachment } from '../../attachmentFiles'
import { chatApi } from '../../chatClient'
import { sentLine } from './sentLine'

interface DocumentViewerProps {
  url: string
  name: string
  type: 'pdf' | 'docx'
  senderName?: string
  sentAt?: string
  onClose(): void
}

/** Reads a PDF or a Word document over everything else. */
export function DocumentViewer({ url, name, type, senderName, sentAt, onClose }: DocumentViewerProps) {
  return (
    <ViewerFrame
      title={`Document: ${name}`}
      closeLabel="Închide"
      isOpaque
      onClose={onClose}
      footer={
        <footer className="flex shrink-0 items-center gap-3 px-4 pb-3">
          <div className="min-w-0 flex-1">
            <div className="truncate font-medium">{name}</div>
            <div className="truncate text-xs text-muted-foreground">
              {[senderName, sentLine(sentAt, 'ro-RO')].filter(Boolean).join(' · ')}
            </div>
          </div>
          <ViewerButton label="Descarcă" onClick={() => void downloadAttachment({ url, name })}>
            <Download />
          </ViewerButton>
        </footer>
      }
    >
      {type === 'pdf' ? (
        <PdfDocument url={url} name={name} />
      ) : (
        <WordPages
          key={url}
          read={() => chatApi.fetchAttachmentArrayBuffer(url)}
          waiting={<Waiting />}
          unreadable={<Unreadable />}
        />
      )}
    </ViewerFrame>
  )
}

const Waiting = () => <p className="animate-late text-muted-foreground">Se încarcă documentul...</p>

const Unreadable = () => (
  <p role="alert" className="text-destructive">
    Nu s-a putut încărca documentul.
  </p>
)

function PdfDocument({ url, name }: { url: string; name: string }) {
  const fetched = useFile(url, chatApi.fetchAttachmentBlob)
  if (fetched.state === 'loading') return <Waiting />
  if (fetched.state === 'failed') return <Unreadable />
  return <PdfFrame file={fetched.file} name={name} isBare />
}
