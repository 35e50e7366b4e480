import { cn } from '@/core/cn'
import { FileIcon, fileTypeLabel } from './files'

interface FileTypeBadgeProps {
  file: { name: string; type: string }
  large?: boolean
}

/** What stands for a file that cannot be seen. */
export const FileTypeBadge = ({ file, large = false }: FileTypeBadgeProps) => (
  <span className="flex shrink-0 flex-col items-center gap-0.5 text-muted-foreground">
    <FileIcon className={large ? 'size-12' : 'size-5'} />
    <span className={cn('text-[10px]/3 font-semibold', large && 'text-sm')}>{fileTypeLabel(file)}</span>
  </span>
)
