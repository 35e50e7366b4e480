import { ConversationsPage } from '@/features/conversations/page/ConversationsPage'

export default function Inbox() {
  return <ConversationsPage />
}
