import { ConversationsPage } from '@/features/conversations/page/ConversationsPage'

export default function Sms() {
  return <ConversationsPage itemType="sms" />
}
