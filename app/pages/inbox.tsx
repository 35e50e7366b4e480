import { ConversationsPage } from '@/features/sms/ConversationsPage'

export default function Inbox() {
  return <ConversationsPage />
}
