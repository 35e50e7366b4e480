import { Button } from '@/ui/controls/Button'
import { NATIVE_BUTTON_CLASS } from '@/ui/native'
import { useMembersStore } from '../../membersStore'
import type { ListedMembers } from './useListedMembers'

/** How many members there are, and the way to their next page. */
export function MembersPaging({ listed: { members, isSearching, isComplete } }: { listed: ListedMembers }) {
  const store = useMembersStore()
  const { totalItems, allMembers, currentPage, hasNextPage, hasPreviousPage, loading, loadingMore } = store
  const isBusy = loading || loadingMore
  const hasPages = hasNextPage || hasPreviousPage
  const count = totalItems || members.length

  const found = `${members.length} ${members.length === 1 ? 'match' : 'matches'}`
  const text = isSearching
    ? `${found}${isComplete ? ` of ${totalItems || allMembers.length}` : ' on this page'}`
    : `${count} ${count === 1 ? 'member' : 'members'}${hasPages ? ` · page ${currentPage}` : ''}`

  const page = (label: string, isThere: boolean, read: () => Promise<void>) => (
    <Button
      variant="outline"
      disabled={!isThere || isBusy}
      onClick={() => void read()}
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
      {!isSearching && hasPages && (
        <>
          {page('Previous', hasPreviousPage, store.fetchPreviousPage)}
          {page('Next', hasNextPage, store.fetchNextPage)}
        </>
      )}
    </footer>
  )
}
