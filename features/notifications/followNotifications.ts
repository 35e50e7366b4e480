import { notifierSocket } from '@/core/services/sockets'
import { undoAll } from '@/core/undoAll'
import type { NotificationEvent } from './notificationRecords'
import { useNotificationsStore } from './notificationsStore'

export function followNotifications(): () => void {
  const store = useNotificationsStore.getState
  return undoAll([
    notifierSocket.on('notification.created', (event: NotificationEvent) => store().addFromEvent(event)),
    notifierSocket.on('notification.updated', (event: NotificationEvent) => store().updateFromEvent(event)),
    notifierSocket.on('notification.deleted', ({ id }: Pick<NotificationEvent, 'id'>) =>
      store().removeFromEvent(id),
    ),
  ])
}
