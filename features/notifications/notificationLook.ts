import { CreditCard, type LucideIcon, Megaphone, TriangleAlert } from 'lucide-react'
import { sanitizeHtmlWithExternalLinks } from '@/core/text/sanitizeHtml'
import { parseInboundEmailNotificationContent } from '@/features/email/inboundEmailContent'
import { isNotificationType, type NotificationType } from './notificationRecords'

interface TypeMeta {
  label: string
  icon: LucideIcon
  tint: string
}

export const TYPE_META: Record<NotificationType, TypeMeta> = {
  billing: { label: 'Billing', icon: CreditCard, tint: 'bg-chart-1/13 text-chart-1' },
  system: { label: 'System', icon: Megaphone, tint: 'bg-chart-5/13 text-chart-5' },
  alert: { label: 'Alert', icon: TriangleAlert, tint: 'bg-chart-4/13 text-chart-4' },
}

export function getTypeMeta(type: unknown): TypeMeta {
  return TYPE_META[isNotificationType(type) ? type : 'system']
}

/** The body of a notice, safe to show; nothing where it holds data for the program. */
export function sanitizeNotificationHtml(html: string | null | undefined): string {
  return parseInboundEmailNotificationContent(html) ? '' : sanitizeHtmlWithExternalLinks(html)
}
