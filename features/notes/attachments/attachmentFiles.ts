import { useEffect, useState } from 'react'
import { toast } from 'sonner'
import { appBus } from '@/core/appBus'
import { saveBlob } from '@/core/saveFile'
import type { NoteAttachment } from '../noteRecords'
import { notesApi } from '../notesClient'

const KEPT_THUMBNAILS = 200

/** By address, the one used longest ago first. */
const thumbnails = new Map<string, Promise<Blob>>()

appBus.on('auth:logout', () => thumbnails.clear())

/** A small picture, fetched once for all that show it. */
export function fetchThumbnail(url: string): Promise<Blob> {
  const file = thumbnails.get(url) ?? startThumbnail(url)
  thumbnails.delete(url)
  thumbnails.set(url, file)
  if (thumbnails.size > KEPT_THUMBNAILS) thumbnails.delete(thumbnails.keys().next().value!)
  return file
}

function startThumbnail(url: string): Promise<Blob> {
  const file = notesApi.fetchNoteAttachmentBlob(url)
  // Whoever asks next tries again.
  file.catch(() => {
    if (thumbnails.get(url) === file) thumbnails.delete(url)
  })
  return file
}

export async function downloadAttachment({ url, name }: NoteAttachment): Promise<void> {
  try {
    saveBlob(await notesApi.fetchNoteAttachmentBlob(url), name)
  } catch {
    toast.error(`Could not download ${name}.`)
  }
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
