import { useMemo } from 'react'
import { cn } from '@/core/cn'
import { useObjectUrl } from './files'

/** Shows the pages of a PDF file that was fetched: no address that somebody sent is ever framed. */
export function PdfFrame({ file, name, className }: { file: Blob; name: string; className?: string }) {
  // The frame would run bytes of another type as a page of this program.
  const pdf = useMemo(() => new Blob([file], { type: 'application/pdf' }), [file])
  const address = useObjectUrl(pdf)
  return (
    address && (
      <iframe
        src={address}
        title={name}
        className={cn('size-full max-w-5xl rounded-lg border-0 bg-white', className)}
      />
    )
  )
}
