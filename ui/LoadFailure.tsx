import { CircleAlert } from 'lucide-react'
import { Button } from './controls/Button'
import { EmptyState } from './EmptyState'

interface LoadFailureProps {
  reason: string
  onRetry?(): void
  className?: string
}

/** In the place of what could not be loaded. */
export function LoadFailure({ reason, onRetry, className }: LoadFailureProps) {
  return (
    <EmptyState
      role="alert"
      icon={<CircleAlert className="text-destructive" />}
      title={reason}
      className={className}
    >
      {onRetry && (
        <Button variant="outline" size="sm" onClick={onRetry}>
          Try again
        </Button>
      )}
    </EmptyState>
  )
}
