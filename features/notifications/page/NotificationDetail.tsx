import { X } from 'lucide-react'
import { useMemo } from 'react'
import { flushSync } from 'react-dom'
import { Button } from '@/ui/controls/Button'
import { IconButton } from '@/ui/controls/IconButton'
import { NATIVE_BUTTON_CLASS } from '@/ui/native'
import { sanitizeNotificationHtml } from '../notificationLook'
import { isNotificationRead, type Notification } from '../notificationRecords'
import { useNotificationsStore } from '../notificationsStore'
import { focusRow } from './NotificationList'
import { TypeAndTime, TypeIcon } from './NotificationParts'

export function NotificationDetail({ notification }: { notification: Notification }) {
  const { id, title, description, content, notificationType, createdAt } = notification
  const { selectNotification, markAsRead, markAsUnread } = useNotificationsStore.getState()
  const isRead = isNotificationRead(notification)
  const html = useMemo(() => sanitizeNotificationHtml(content), [content])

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
      <div className="min-h-0 flex-1 space-y-3 overflow-y-auto px-5 py-4 text-sm wrap-anywhere">
        {description && <p className="text-muted-foreground">{description}</p>}
        {html && (
          <div
            className="contain-paint [&_a]:text-link [&_a]:underline [&_blockquote]:border-l-2 [&_blockquote]:border-border [&_blockquote]:pl-3 [&_h1]:font-semibold [&_h2]:font-semibold [&_h3]:font-semibold [&_img]:max-w-full [&_ol]:list-decimal [&_ol]:pl-5 [&_ul]:list-disc [&_ul]:pl-5 [&>*+*]:mt-2"
            // biome-ignore lint/security/noDangerouslySetInnerHtml: cleaned above
            dangerouslySetInnerHTML={{ __html: html }}
          />
        )}
      </div>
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
