import { NotificationWindowPage } from '@/features/notifications/NotificationWindowPage'

export default function SmsWindow() {
  return <NotificationWindowPage />
}
