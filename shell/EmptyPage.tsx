import { useLocation } from 'react-router'
import { NativePageHeader } from '@/ui/native'
import { baseTitle } from './PageTitle'

/** A destination that has nothing to show. */
export function EmptyPage() {
  return (
    <div className="flex-1">
      <NativePageHeader title={baseTitle(useLocation().pathname)} />
    </div>
  )
}
