import { X } from 'lucide-react'
import { flushSync } from 'react-dom'
import { Button } from '@/ui/controls/Button'
import { IconButton } from '@/ui/controls/IconButton'
import { NATIVE_BUTTON_CLASS } from '@/ui/native'
import { NotificationBody, TypeAndTime, TypeIcon } from '../NotificationParts'
import { isNotificationRead, type Notification } from '../notificationRecords'
import { useNotificationsStore } from '../notificationsStore'
import { focusRow } from './NotificationList'

export function NotificationDetail({ notification }: { notification: Notification }) {
  const { id, title, notificationType, createdAt } = notification
  const { selectNotification, markAsRead, markAsUnread } = useNotificationsStore.getState()
  const isRead = isNotificationRead(notification)

  function close() {
    // In a narrow window the list takes no focus while it is covered.
    flushSync(() => selectNotification(null))
    focusRow(id)
  }

  return (
    <article className="flex h-full flex-col">
      <header className="flex shrink-0 items-start gap-3 border-b border-border px-5 py-3.5">
        <TypeIcon type={notificationType} />
        <div className="min-w-0 flex-1">
          <h2 className="text-[15px]/5 font-semibold wrap-anywhere">{title}</h2>
          <TypeAndTime type={notificationType} time={createdAt} />
        </div>
        <IconButton label="Close" onClick={close}>
          <X />
        </IconButton>
      </header>
      <NotificationBody notification={notification} />
      <footer className="flex shrink-0 justify-end border-t border-border px-5 py-2.5">
        <Button
          type="button"
          variant="outline"
          className={NATIVE_BUTTON_CLASS}
          onClick={() => void (isRead ? markAsUnread(id) : markAsRead(id))}
        >
          {isRead ? 'Mark as unread' : 'Mark as read'}
        </Button>
      </footer>
    </article>
  )
}
