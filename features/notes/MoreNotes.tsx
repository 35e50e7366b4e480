import { LoaderCircle } from 'lucide-react'
import { Button } from '@/ui/controls/Button'

interface MoreNotesProps {
  isLoading: boolean
  error: string | null
  onLoad(): void
}

/** Below the notes that are loaded: the way to the next ones, or why they did not come. */
export function MoreNotes({ isLoading, error, onLoad }: MoreNotesProps) {
  return (
    <div className="flex shrink-0 items-center justify-center gap-2 py-2 text-xs text-muted-foreground">
      {error && <span role="alert">{error}</span>}
      <Button variant="ghost" size="sm" disabled={isLoading} onClick={onLoad}>
        {isLoading && <LoaderCircle className="animate-spin" />}
        {error ? 'Try again' : 'Load more'}
      </Button>
    </div>
  )
}
