import { useLocation } from 'react-router'
import { NativeEmpty, NativePageHeader } from '@/ui/native'
import { baseTitle } from './pageTitles'

/** A destination that this program leads to, but does not have. */
export function EmptyPage({ title }: { title?: string }) {
  const { pathname } = useLocation()
  return (
    <div className="flex-1">
      <NativePageHeader title={title ?? baseTitle(pathname)} />
      <NativeEmpty>This page isn't available in the app.</NativeEmpty>
    </div>
  )
}
