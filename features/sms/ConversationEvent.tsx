import { memo } from 'react'
import { cn } from '@/core/cn'
import { formatPhoneNumber } from '@/core/phoneText'
import { PhonePeerAvatar } from '@/features/contacts/ContactAvatar'
import { CompanyUserAvatar } from '@/features/team/UserAvatar'
import { LinkifiedText } from '@/ui/LinkifiedText'
import type { ConversationItem } from './historyRecords'
import { MessageStatus } from './MessageStatus'
import { MmsMediaGallery } from './MmsMediaGallery'

export interface ConversationEventProps {
  item: ConversationItem
  conversationId?: number
  peerNumber: string
  contactName?: string
  contactId?: number
  contactAvatar?: string | null
}

/** One call or one text of a conversation. */
export const ConversationEvent = memo(function ConversationEvent(props: ConversationEventProps) {
  const { item, peerNumber, contactName, contactId, contactAvatar } = props
  const isOutbound = item.direction === 'outbound'
  const name = contactName || formatPhoneNumber(peerNumber)
  return (
    <div className={cn('flex items-end gap-2', isOutbound && 'flex-row-reverse')}>
      {isOutbound ? (
        <CompanyUserAvatar uuid={item.originatedByUser} size="sm" />
      ) : (
        <PhonePeerAvatar
          peerNumber={peerNumber}
          contact={contactId ? { id: contactId, name: contactName, avatar: contactAvatar ?? null } : null}
          size="sm"
        />
      )}
      <div className={cn('flex min-w-0 max-w-[460px] flex-col', isOutbound && 'items-end')}>
        <span className="mb-1 px-1 text-2xs text-muted-foreground">{isOutbound ? 'Me' : name}</span>
        <div
          className={cn(
            'rounded-[18px] px-3.5 py-2 text-sm wrap-anywhere whitespace-pre-wrap',
            isOutbound ? 'rounded-br-md bg-primary text-primary-foreground' : 'rounded-bl-md bg-bubble',
          )}
        >
          {item.type === 'call' ? 'Call' : item.message && <LinkifiedText text={item.message} />}
          {item.media && <MmsMediaGallery media={item.media} />}
          {isOutbound && item.status && (
            <div className="flex justify-end">
              <MessageStatus status={item.status} statusError={item.statusError} />
            </div>
          )}
        </div>
      </div>
    </div>
  )
})
