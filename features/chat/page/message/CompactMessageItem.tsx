import { Forward, Reply } from 'lucide-react'
import { memo } from 'react'
import { cn } from '@/core/cn'
import { useTimeText } from '@/core/text/useTimeText'
import { CompanyUserAvatar } from '@/features/directory/UserAvatar'
import { useUsersStore } from '@/features/directory/usersStore'
import type { ChatMessage } from '../../chatRecords'
import { parseMeetMessage } from '../../meetMessage'
import { GifImage } from '../files/GifImage'
import { ReplyAttachmentThumb } from '../files/ReplyAttachmentThumb'
import { isSharedItem } from './bubbleLook'
import { Files } from './Files'
import { CompactMeeting } from './MeetingLine'
import { MessageContextMenu } from './MessageContextMenu'
import { MessageHtml } from './MessageHtml'
import { MessageReactions } from './MessageReactions'
import { continuesRun } from './messageRuns'
import { dayLabel, rowTime } from './messageTimes'
import { SharedConversationItemCard } from './SharedConversationItemCard'
import { useReplyInfo } from './useReplyInfo'

interface CompactMessageItemProps {
  msg: ChatMessage
  prevMsg?: ChatMessage
}

/** A message as a row under its sender's name, like a log. */
export const CompactMessageItem = memo(function CompactMessageItem(props: CompactMessageItemProps) {
  const { msg, prevMsg } = props
  const startsRun = !continuesRun(prevMsg, msg)
  const meeting = parseMeetMessage(msg.message)
  return (
    <MessageContextMenu
      message={msg}
      className={cn(
        'group/row flex gap-4 rounded-md px-3 py-0.5 text-sm hover:bg-foreground/4',
        startsRun && 'mt-1.5 pt-1',
      )}
    >
      <div className="w-7 shrink-0">
        {startsRun && <CompanyUserAvatar uuid={msg.userId} size="sm" withTooltip tooltipSide="top" />}
      </div>
      <div className="min-w-0 flex-1">
        {startsRun && <Header msg={msg} />}
        {msg.isForwarded && <ForwardedFrom uuid={msg.forwarderFromUserId} />}
        <Quote msg={msg} />
        {meeting ? (
          <CompactMeeting meeting={meeting} />
        ) : isSharedItem(msg) ? (
          <SharedConversationItemCard data={msg.extra!.ConversationItem!} />
        ) : (
          msg.message && (
            <div dir="auto" className={cn(msg.isForwarded && 'border-s-2 border-border ps-2.5')}>
              <MessageHtml html={msg.message} />
            </div>
          )
        )}
        {msg.gif?.gifUrl && (
          <GifImage gif={msg.gif} className="my-1 max-h-50 w-auto max-w-[min(300px,100%)] rounded-md" />
        )}
        <Files msg={msg} variant="compact" />
        <MessageReactions message={msg} />
      </div>
      {!startsRun && (
        <time
          dateTime={msg.createdAt}
          className="shrink-0 self-end text-2xs/5 text-muted-foreground tabular-nums opacity-0 group-hover/row:opacity-100 group-focus-visible/item:opacity-100"
        >
          {rowTime(msg.createdAt)}
        </time>
      )}
    </MessageContextMenu>
  )
})

function Header({ msg: { userId, createdAt } }: { msg: ChatMessage }) {
  const name = useUsersStore(s => s.getUserDisplayName(userId))
  const day = useTimeText(() => (createdAt ? dayLabel(createdAt) : 'Today'))
  return (
    <div className="flex items-baseline gap-2">
      <span className="truncate font-semibold">{name}</span>
      <time dateTime={createdAt} className="shrink-0 text-2xs text-muted-foreground tabular-nums">
        {day !== 'Today' && `${day} `}
        {rowTime(createdAt)}
      </time>
    </div>
  )
}

const lineClass =
  'flex items-start gap-1.5 text-xs text-muted-foreground [&_svg]:mt-px [&_svg]:size-3.5 [&_svg]:shrink-0'

function ForwardedFrom({ uuid }: { uuid: string | null | undefined }) {
  const name = useUsersStore(s => (uuid ? s.getUserDisplayName(uuid) : null))
  return (
    <div className={lineClass}>
      <Forward />
      {name ? `Forwarded from ${name}` : 'Forwarded'}
    </div>
  )
}

function Quote({ msg }: { msg: ChatMessage }) {
  const reply = useReplyInfo(msg)
  if (!reply) return null
  return (
    <blockquote className={lineClass}>
      <Reply />
      {reply.attachment && <ReplyAttachmentThumb attachment={reply.attachment} senderName={reply.author} />}
      <span dir="auto" className="line-clamp-2 min-w-0 wrap-anywhere">
        {reply.author && <b className="font-medium text-foreground">{reply.author} </b>}
        {reply.preview}
      </span>
    </blockquote>
  )
}
