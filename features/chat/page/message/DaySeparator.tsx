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
  if (previous && dayOf(previous.createdAt) === dayOf(createdAt)) return null
  if (isCompact) return <ListRule>{dayLabel(createdAt)}</ListRule>
  return <div className="my-2.5 text-center text-2xs text-muted-foreground">{separatorLabel(createdAt)}</div>
}
