import { NotificationsView } from '@/features/notifications/centre/NotificationsView'

export default function NotificationsPage() {
  return <NotificationsView />
}
