import { cn } from '@/core/cn'
import { FileIcon, noteAttachmentTypeLabel } from '@/ui/media/files'
import type { NoteAttachment } from '../noteRecords'

/** What stands for a file that cannot be seen. */
export function TypeBadge({ file, isLarge = false }: { file: NoteAttachment; isLarge?: boolean }) {
  return (
    <span className="flex shrink-0 flex-col items-center gap-0.5 text-muted-foreground">
      <FileIcon className={isLarge ? 'size-12' : 'size-5'} />
      <span className={cn('text-[10px]/3 font-semibold', isLarge && 'text-sm')}>
        {noteAttachmentTypeLabel(file)}
      </span>
    </span>
  )
}
