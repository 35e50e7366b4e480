import { useMemo } from 'react'
import { useObjectUrl } from './files'

interface PdfFrameProps {
  file: Blob
  name: string
  /** The pages alone, without the reader's own buttons. */
  isBare?: boolean
}

/** Shows the pages of a PDF file that was fetched: no address that somebody sent is ever framed. */
export function PdfFrame({ file, name, isBare = false }: PdfFrameProps) {
  // The frame would run bytes of another type as a page of this program.
  const pdf = useMemo(() => new Blob([file], { type: 'application/pdf' }), [file])
  const address = useObjectUrl(pdf)
  return (
    address && (
      <iframe
        src={isBare ? `${address}#toolbar=0&navpanes=0` : address}
        title={name}
        className="size-full max-w-5xl rounded-lg border-0 bg-white"
      />
    )
  )
}
