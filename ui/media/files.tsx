import { useEffect, useState } from 'react'

export { File as FileIcon } from 'lucide-react'

const KB = 1024
const MB = KB * KB

export function formatAttachmentSize(bytes: number): string {
  if (bytes < KB) return `${bytes} B`
  return bytes < MB ? `${(bytes / KB).toFixed(1)} KB` : `${(bytes / MB).toFixed(1)} MB`
}

/** An address for a file while it is on screen. */
export function useObjectUrl(file: Blob | null | undefined): string | null {
  const [address, setAddress] = useState<string | null>(null)
  useEffect(() => {
    if (!file) return
    const made = URL.createObjectURL(file)
    setAddress(made)
    return () => {
      setAddress(null)
      URL.revokeObjectURL(made)
    }
  }, [file])
  return address
}

type FetchedFile = { state: 'loading' } | { state: 'failed' } | { state: 'there'; file: Blob }

/** A file for as long as it is shown; without an address nothing is fetched. */
export function useFile(url: string | null | undefined, fetch: (url: string) => Promise<Blob>): FetchedFile {
  const [answer, setAnswer] = useState<{ url: string; file: Blob | null } | null>(null)
  useEffect(() => {
    if (!url) return
    let isShown = true
    fetch(url).then(
      file => isShown && setAnswer({ url, file }),
      () => isShown && setAnswer({ url, file: null }),
    )
    return () => {
      isShown = false
    }
  }, [url, fetch])
  if (!url || answer?.url !== url) return { state: 'loading' }
  return answer.file ? { state: 'there', file: answer.file } : { state: 'failed' }
}

/** What a badge calls a file: its extension, else its kind, at most five letters. */
export function fileTypeLabel({ name, type }: { name: string; type: string }): string {
  const extension = /\.([^.]{1,5})$/.exec(name)?.[1]
  return (extension ?? type.split('/')[1]?.slice(0, 5))?.toUpperCase() || 'FILE'
}
