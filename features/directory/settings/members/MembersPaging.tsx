import { counted } from '@/core/text/counted'
import { TablePaging } from '@/ui/table/TablePaging'
import { useMembersStore } from '../../membersStore'
import type { ListedMembers } from './useListedMembers'

/** How many members there are, and the way to their next page. */
export function MembersPaging({ listed: { members, isSearching, isComplete } }: { listed: ListedMembers }) {
  const store = useMembersStore()
  const { fetched, totalItems, allMembers, currentPage, hasNextPage, hasPreviousPage, loading, loadingMore } =
    store
  const hasPages = hasNextPage || hasPreviousPage
  const count = totalItems || members.length

  const found = counted(members.length, 'match', 'matches')
  const text = isSearching
    ? `${found}${isComplete ? ` of ${totalItems || allMembers.length}` : ' on this page'}`
    : counted(count, 'member') + (hasPages ? ` · page ${currentPage}` : '')
  return (
    <TablePaging
      // Before they are read nobody knows how many there are.
      text={fetched ? text : ''}
      hasPrevious={hasPreviousPage && !isSearching}
      hasNext={hasNextPage && !isSearching}
      isBusy={loading || loadingMore}
      onPrevious={() => void store.fetchPreviousPage()}
      onNext={() => void store.fetchNextPage()}
    />
  )
}
