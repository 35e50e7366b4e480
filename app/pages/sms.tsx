import { ConversationsPage } from '@/features/sms/ConversationsPage'

export default function Sms() {
  return <ConversationsPage itemType="sms" />
}
