import { NotificationWindowPage } from '@/features/notifications/popup/NotificationWindowPage'

export default function SmsWindow() {
  return <NotificationWindowPage />
}
