import { Eye, FileText, Pencil, Trash2 } from 'lucide-react'
import { Badge } from '@/ui/Badge'
import { IconButton } from '@/ui/controls/IconButton'
import { EmptyState } from '@/ui/EmptyState'
import { LoadFailure } from '@/ui/LoadFailure'
import { Loading } from '@/ui/Loading'
import { NativeGroup } from '@/ui/native'
import type { TemplateScope } from '../../emailRecords'

interface TemplateItemRowProps {
  name: string
  /** The second line. */
  meta: string
  scope: TemplateScope
  isEditable: boolean
  onOpen(): void
  onDelete(): void
}

interface TemplateItemListProps {
  isLoading: boolean
  /** Why the list could not be read. */
  error: string | null
  onRetry(): void
  emptyTitle: string
  emptyHint: string
  rows: readonly (TemplateItemRowProps & { id: string })[]
}

/** Templates or signatures. */
export function TemplateItemList(props: TemplateItemListProps) {
  const { isLoading, error, onRetry, emptyTitle, emptyHint, rows } = props
  if (rows.length > 0) {
    return (
      <NativeGroup>
        {rows.map(({ id, ...row }) => (
          <TemplateItemRow key={id} {...row} />
        ))}
      </NativeGroup>
    )
  }
  if (isLoading) return <Loading className="py-0" />
  if (error) return <LoadFailure reason={error} onRetry={onRetry} />
  return <EmptyState icon={<FileText />} title={emptyTitle} hint={emptyHint} />
}

function TemplateItemRow({ name, meta, scope, isEditable, onOpen, onDelete }: TemplateItemRowProps) {
  return (
    <div className="flex items-center gap-2 px-3 py-2">
      <div className="min-w-0 flex-1">
        <div className="flex items-center gap-2">
          <span title={name} className="truncate font-medium">
            {name}
          </span>
          <Badge variant="secondary" className="py-0 text-2xs capitalize">
            {scope}
          </Badge>
        </div>
        <p className="truncate text-xs text-muted-foreground">{meta}</p>
      </div>
      <IconButton label={`${isEditable ? 'Edit' : 'View'} ${name}`} onClick={onOpen}>
        {isEditable ? <Pencil /> : <Eye />}
      </IconButton>
      {isEditable && (
        <IconButton label={`Delete ${name}`} onClick={onDelete} className="hover:text-destructive">
          <Trash2 />
        </IconButton>
      )}
    </div>
  )
}
