import { formatRelativeTime } from '@/core/text/relativeTime'
import { useTimeText } from '@/core/text/useTimeText'

/** "5 minutes ago", which stays true while it is looked at. */
export const RelativeTime = ({ time }: { time: string }) => useTimeText(() => formatRelativeTime(time))
