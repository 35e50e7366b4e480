import { useLocation } from 'react-router'
import { NativeEmpty, NativePageHeader } from '@/ui/native'
import { baseTitle } from './pageTitles'

/** A destination that this program leads to, but does not have. */
export function EmptyPage() {
  return (
    <div className="flex-1">
      <NativePageHeader title={baseTitle(useLocation().pathname).replace(' · Settings', '')} />
      <NativeEmpty>This page isn't available in the app.</NativeEmpty>
    </div>
  )
}
