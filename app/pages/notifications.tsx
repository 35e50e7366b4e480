import { NotificationsView } from '@/features/notifications/page/NotificationsView'

export default function NotificationsPage() {
  return <NotificationsView />
}
