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
