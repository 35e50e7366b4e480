import { Paperclip } from 'lucide-react'
import { cn } from '@/core/cn'
import { Button } from '@/ui/controls/Button'
import { useFileChooser } from '@/ui/controls/useFileChooser'
import { EmailAttachmentCard } from './EmailAttachmentCard'
import type { ComposeAttachment } from './useEmailComposeAttachments'

interface EmailComposeAttachmentsProps {
  /** The mailbox that they go out from: without one none can be chosen. */
  accountId: string | null | undefined
  attachments: readonly ComposeAttachment[]
  onAddFiles(files: File[]): void
  onRemove(localId: string): void
  disabled?: boolean
  compact?: boolean
}

const HINT = 'Max 25 MB per file'

/** The files of a mail being written, and the way to add some. */
export function EmailComposeAttachments(props: EmailComposeAttachmentsProps) {
  const { accountId, attachments, onAddFiles, onRemove, disabled = false, compact = false } = props
  const chooser = useFileChooser({ onChoose: onAddFiles })
  return (
    <div className="flex flex-col items-start gap-2">
      {chooser.field}
      <div className="flex items-center gap-2">
        <Button
          {...chooser.button}
          type="button"
          variant={compact ? 'ghost' : 'outline'}
          size="sm"
          title={HINT}
          disabled={disabled || !accountId}
          className={cn('h-7 text-xs', compact && '-ml-2 text-muted-foreground')}
        >
          <Paperclip className="size-3.5" />
          Attach files
        </Button>
        {!compact && <span className="text-xs text-muted-foreground">{HINT}</span>}
      </div>
      {attachments.length > 0 && (
        <div className={cn('flex max-w-full flex-wrap gap-2', compact && 'max-h-28 overflow-y-auto p-px')}>
          {attachments.map(({ localId, filename, size, mime }) => (
            <EmailAttachmentCard
              key={localId}
              filename={filename}
              size={size}
              mime={mime}
              onRemove={() => onRemove(localId)}
            />
          ))}
        </div>
      )}
    </div>
  )
}
