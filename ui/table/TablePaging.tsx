import { Button } from '../controls/Button'
import { NATIVE_BUTTON_CLASS } from '../native'

interface TablePagingProps {
  /** How many there are. */
  text: string
  hasPrevious: boolean
  hasNext: boolean
  isBusy: boolean
  onPrevious(): void
  onNext(): void
}

/** What stands below a table: its length, and the way to the other pages if there are any. */
export function TablePaging(props: TablePagingProps) {
  const { text, hasPrevious, hasNext, isBusy, onPrevious, onNext } = props
  const page = (label: string, isThere: boolean, read: () => void) => (
    <Button
      variant="outline"
      disabled={!isThere || isBusy}
      onClick={read}
      className={`${NATIVE_BUTTON_CLASS} h-6 px-2.5 text-xs`}
    >
      {label}
    </Button>
  )
  return (
    <footer className="flex h-10 shrink-0 items-center gap-1.5 border-t border-border px-6 text-xs text-muted-foreground tabular-nums">
      <span role="status" className="flex-1">
        {text}
      </span>
      {(hasPrevious || hasNext) && (
        <>
          {page('Previous', hasPrevious, onPrevious)}
          {page('Next', hasNext, onNext)}
        </>
      )}
    </footer>
  )
}
