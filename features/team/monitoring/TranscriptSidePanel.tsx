import { Headphones, X } from 'lucide-react'
import { IconButton } from '@/ui/controls/IconButton'
import { LiveTranscriptPanel } from './LiveTranscriptPanel'

interface TranscriptSidePanelProps {
  /** The call is no longer listened to. */
  ended: boolean
  onClose(): void
}

/** What is said in the call that is listened to, until the viewer has read it to the end. */
export function TranscriptSidePanel({ ended, onClose }: TranscriptSidePanelProps) {
  return (
    <aside className="flex w-95 shrink-0 flex-col border-l border-border bg-card max-lg:hidden">
      {ended && (
        <div className="flex items-center gap-2.5 border-b border-border bg-muted py-2 pr-2.5 pl-4">
          <Headphones className="size-4 shrink-0 text-muted-foreground" />
          <div className="min-w-0 flex-1">
            <div className="font-medium">Monitoring ended</div>
            <div className="text-2xs text-muted-foreground">The transcript stays until you close it.</div>
          </div>
          <IconButton label="Close transcript" title="Close" onClick={onClose}>
            <X />
          </IconButton>
        </div>
      )}
      <LiveTranscriptPanel className="min-h-0 flex-1" />
    </aside>
  )
}
