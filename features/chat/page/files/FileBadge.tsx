import { cn } from '@/core/cn'
import { FILE_CATEGORY_STYLE, fileCategory } from '../../attachments'

interface FileBadgeProps {
  name: string
  isLarge?: boolean
}

/** What kind of file it is, in colour and letters. */
export function FileBadge({ name, isLarge = false }: FileBadgeProps) {
  const { icon: Icon, color } = FILE_CATEGORY_STYLE[fileCategory(name)]
  const extension = /\.([^.]+)$/.exec(name)?.[1]?.slice(0, 4).toUpperCase()
  return (
    <span className={cn('flex w-9 shrink-0 flex-col items-center gap-0.5', color, isLarge && 'w-16')}>
      <Icon className={isLarge ? 'size-12' : 'size-5'} />
      <span className={cn('text-[10px]/3 font-semibold', isLarge && 'text-sm')}>{extension ?? 'FILE'}</span>
    </span>
  )
}
