import { Download } from 'lucide-react'
import { useEffect, useState } from 'react'
import { sanitizeHtmlWithExternalLinks } from '@/core/text/sanitizeHtml'
import { useFile } from '@/ui/media/files'
import { PdfFrame } from '@/ui/media/PdfFrame'
import { ViewerButton, ViewerFrame } from '@/ui/media/ViewerFrame'
import { downloadAttachment } from '../../attachmentFiles'
import { chatApi } from '../../chatApi'
import { sentLine } from './sentLine'
import '@/ui/editor/richText.css'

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
      {type === 'pdf' ? <PdfDocument url={url} name={name} /> : <WordDocument key={url} url={url} />}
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

function WordDocument({ url }: { url: string }) {
  /** Null when it cannot be read. */
  const [html, setHtml] = useState<string | null>()
  useEffect(() => {
    let isShown = true
    readWordFile(url).then(
      read => isShown && setHtml(read),
      () => isShown && setHtml(null),
    )
    return () => {
      isShown = false
    }
  }, [url])
  if (html === undefined) return <Waiting />
  if (html === null) return <Unreadable />
  return (
    <div className="h-full w-full max-w-4xl overflow-y-auto rounded-lg bg-white text-black contain-paint">
      <div
        // biome-ignore lint/security/noDangerouslySetInnerHtml: it went through the sanitiser
        dangerouslySetInnerHTML={{ __html: html }}
        className="rich-text px-8 py-10 text-base leading-[1.7] [--rich-text-link:#2858c4] [font-family:Georgia,serif] sm:px-16"
      />
    </div>
  )
}

async function readWordFile(url: string): Promise<string> {
  const [{ default: mammoth }, arrayBuffer] = await Promise.all([
    import('mammoth'),
    chatApi.fetchAttachmentArrayBuffer(url),
  ])
  const { value } = await mammoth.convertToHtml({ arrayBuffer })
  return sanitizeHtmlWithExternalLinks(value)
}
