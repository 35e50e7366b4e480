import { useTimeText } from '@/core/text/useTimeText'
import { ListRule } from '@/ui/lists/MessageList'
import type { ChatMessage } from '../../chatRecords'
import { useChatViewStore } from '../../chatViewStore'
import { dayLabel, dayOf, separatorLabel } from './messageTimes'

interface DaySeparatorProps {
  message: ChatMessage
  previous: ChatMessage | undefined
}

/** The name of a day, above its first message. */
export function DaySeparator({ message: { createdAt }, previous }: DaySeparatorProps) {
  const isCompact = useChatViewStore(s => s.viewMode === 'compact')
  const label = useTimeText(() => (isCompact ? dayLabel : separatorLabel)(createdAt))
  if (previous && dayOf(previous.createdAt) === dayOf(createdAt)) return null
  if (isCompact) return <ListRule>{label}</ListRule>
  return <div className="my-2.5 text-center text-2xs text-muted-foreground">{label}</div>
}
