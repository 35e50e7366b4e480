import { Eye, LoaderCircle, Pencil, Trash2 } from 'lucide-react'
import { Badge } from '@/ui/Badge'
import { IconButton } from '@/ui/controls/IconButton'
import { NativeEmpty, NativeGroup } from '@/ui/native'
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
  emptyTitle: string
  emptyHint: string
  rows: readonly (TemplateItemRowProps & { id: string })[]
}

/** Templates or signatures. */
export function TemplateItemList({ isLoading, error, emptyTitle, emptyHint, rows }: TemplateItemListProps) {
  return (
    <NativeGroup>
      {rows.length > 0 ? (
        rows.map(({ id, ...row }) => <TemplateItemRow key={id} {...row} />)
      ) : isLoading ? (
        <div className="flex animate-late justify-center py-8">
          <LoaderCircle
            role="status"
            aria-label="Loading"
            className="size-5 animate-spin text-muted-foreground"
          />
        </div>
      ) : error ? (
        <p role="alert" className="px-3 py-6 text-center text-xs text-destructive wrap-anywhere">
          {error}
        </p>
      ) : (
        <NativeEmpty>
          <p className="text-ui font-medium text-foreground">{emptyTitle}</p>
          <p className="mt-0.5">{emptyHint}</p>
        </NativeEmpty>
      )}
    </NativeGroup>
  )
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
