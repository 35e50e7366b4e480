import { cn } from '@/core/cn'
import type { ConversationItem } from '@/features/history/historyRecords'
import { LinkifiedText } from '@/ui/LinkifiedText'
import { LongText } from '@/ui/LongText'
import { MessageStatus } from './MessageStatus'
import { MmsMediaGallery } from './MmsMediaGallery'

/** A text message with what came with it, and how far it has got. */
export function SmsBubble({ item }: { item: ConversationItem }) {
  const { message, media, status, statusError } = item
  const isOutbound = item.direction === 'outbound'
  return (
    <div
      className={cn(
        'max-w-[460px] min-w-0 rounded-[18px] px-3.5 py-2 text-sm forced-colors:outline',
        isOutbound ? 'rounded-br-md bg-primary text-primary-foreground' : 'rounded-bl-md bg-bubble',
      )}
    >
      {message && (
        <LongText text={message} title="Message">
          {text => (
            <p dir="auto" className="wrap-anywhere whitespace-pre-wrap">
              <LinkifiedText text={text} />
            </p>
          )}
        </LongText>
      )}
      {media && <MmsMediaGallery media={media} className={cn(!message && 'mt-0')} />}
      {isOutbound && status && (
        <div className="mt-0.5 flex justify-end">
          <MessageStatus status={status} statusError={statusError} />
        </div>
      )}
    </div>
  )
}
