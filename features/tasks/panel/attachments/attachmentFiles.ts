import { downloadFile, thumbnailCache } from '@/ui/media/fetchFiles'
import type { TaskAttachment } from '../../taskRecords'
import { tasksClient } from '../../tasksClient'

export const fetchFile = (url: string): Promise<Blob> => tasksClient.fetchTaskAttachmentBlob(url)
export const fetchThumbnail = thumbnailCache(fetchFile)

export const downloadTaskAttachment = (file: TaskAttachment): Promise<void> => downloadFile(file, fetchFile)
