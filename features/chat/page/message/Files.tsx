import { useUsersStore } from '@/features/directory/usersStore'
import type { ChatMessage } from '../../chatRecords'
import { MessageAttachmentGroup } from '../files/MessageAttachmentGroup'
import { openForwardMenu } from '../room/roomPaneStore'

interface FilesProps {
  msg: ChatMessage
  variant: 'bubble' | 'compact'
  onPrimary?: boolean
}

/** The files of a message; to forward one is to forward the message. */
export function Files({ msg, ...look }: FilesProps) {
  const senderName = useUsersStore(s => s.getUserDisplayName(msg.userId))
  return (
    <MessageAttachmentGroup
      attachments={msg.attachments}
      senderName={senderName}
      sentAt={msg.createdAt}
      onForward={point => openForwardMenu(msg, point)}
      {...look}
    />
  )
}
