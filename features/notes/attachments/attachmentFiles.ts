import { downloadFile, thumbnailCache } from '@/ui/media/fetchFiles'
import type { NoteAttachment } from '../noteRecords'
import { notesApi } from '../notesClient'

export const fetchThumbnail = thumbnailCache(url => notesApi.fetchNoteAttachmentBlob(url))

export const downloadAttachment = (file: NoteAttachment): Promise<void> =>
  downloadFile(file, notesApi.fetchNoteAttachmentBlob)
