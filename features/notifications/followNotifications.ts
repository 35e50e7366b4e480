import { notifierSocket } from '@/core/services/sockets'
import { undoAll } from '@/core/undoAll'
import type { NotificationEvent } from './notificationRecords'
import { useNotificationsStore } from './notificationsStore'

export function followNotifications(): () => void {
  const store = useNotificationsStore.getState
  return undoAll([
    notifierSocket.on<NotificationEvent>('notification.created', event => store().addFromEvent(event)),
    notifierSocket.on<NotificationEvent>('notification.updated', event => store().updateFromEvent(event)),
    notifierSocket.on<{ id: NotificationEvent['id'] }>('notification.deleted', ({ id }) =>
      store().removeFromEvent(id),
    ),
  ])
}
