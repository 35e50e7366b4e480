import { LoaderCircle } from 'lucide-react'
import { Button } from '@/ui/controls/Button'
import { Loading } from '@/ui/Loading'
import type { SharedFiles } from './useRoomAttachments'

/** Below the files that are loaded: the way to more of them, or why there are none. */
export function LoadMore({ files, page, hasMore, hasFailed, isLoading, loadMore }: SharedFiles) {
  if (isLoading && page === 0) return <Loading />
  if (!hasMore && !hasFailed) return null
  return (
    <div className="flex flex-col items-center gap-2 py-3 text-muted-foreground">
      {hasFailed && <span role="alert">{files.length > 0 ? 'More' : 'The'} files could not be loaded.</span>}
      <Button variant="outline" size="sm" className="h-7" disabled={isLoading} onClick={loadMore}>
        {isLoading && <LoaderCircle className="animate-spin" />}
        {hasFailed ? 'Try again' : 'Load more'}
      </Button>
    </div>
  )
}
