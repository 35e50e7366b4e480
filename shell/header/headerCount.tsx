import { CountBadge } from '@/ui/CountBadge'

/** How the header writes what is unread; elsewhere all above 9 reads "9+". */
export const headerCount = (count: number) => (count > 99 ? '99+' : String(count))

export const UnreadBadge = ({ count, className }: { count: number; className?: string }) => (
  <CountBadge count={count} className={className}>
    {headerCount(count)}
  </CountBadge>
)
