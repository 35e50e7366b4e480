import { ErrorBoundary } from '@/ui/ErrorBoundary'
import type { ChatMessage } from '../../chatRecords'
import { useChatViewStore } from '../../chatViewStore'
import { CompactMessageItem } from './CompactMessageItem'
import { ConversationMessageItem } from './ConversationMessageItem'

interface MessageItemProps {
  msg: ChatMessage
  prevMsg: ChatMessage | undefined
  nextMsg: ChatMessage | undefined
  /** Where more than two can write. */
  showSender: boolean
}

/** A message as the user likes it drawn. */
export function MessageItem(props: MessageItemProps) {
  const isCompact = useChatViewStore(s => s.viewMode === 'compact')
  return (
    <ErrorBoundary name="chat message" fallback={() => <Unreadable />}>
      {isCompact ? (
        <CompactMessageItem msg={props.msg} prevMsg={props.prevMsg} />
      ) : (
        <ConversationMessageItem {...props} />
      )}
    </ErrorBoundary>
  )
}

/** One odd record must not take the others away. */
const Unreadable = () => (
  <p className="py-2 text-center text-xs text-muted-foreground">This message cannot be shown.</p>
)
