import { useMemo } from 'react'
import { cn } from '@/core/cn'
import { RelativeTime } from '@/ui/RelativeTime'
import { getTypeMeta, sanitizeNotificationHtml } from './notificationLook'
import type { Notification } from './notificationRecords'

export function TypeIcon({ type, className }: { type: string; className?: string }) {
  const { icon: Icon, tint } = getTypeMeta(type)
  return (
    <span
      className={cn('inline-flex size-8 shrink-0 items-center justify-center rounded-full', tint, className)}
    >
      <Icon className="size-4" />
    </span>
  )
}

export function TypeAndTime({ type, time }: { type: string; time: string }) {
  return (
    <span className="block text-2xs text-muted-foreground">
      {getTypeMeta(type).label} · <RelativeTime time={time} />
    </span>
  )
}

/** What a notice says below its title. */
export function NotificationBody({ notification }: { notification: Notification }) {
  const { description, content } = notification
  const html = useMemo(() => sanitizeNotificationHtml(content), [content])
  return (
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
  )
}
