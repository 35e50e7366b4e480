import { Check, CheckCheck, CircleAlert, Clock, Link, type LucideIcon } from 'lucide-react'
import { cn } from '@/core/cn'
import { SMS_STATUS_LABELS, type SmsDeliveryStatus } from '@/features/history/historyRecords'
import { Tooltip, TooltipContent, TooltipTrigger } from '@/ui/overlays/Tooltip'

const icons: Record<SmsDeliveryStatus, LucideIcon> = {
  queued: Clock,
  sent: Check,
  delivered: CheckCheck,
  delivered_as_text: Link,
  undelivered: CheckCheck,
  failed: CircleAlert,
}

interface MessageStatusProps {
  status: SmsDeliveryStatus
  statusError?: string
  className?: string
}

/** How far a sent text has come. Its colour is that of the bubble, unless something went wrong. */
export function MessageStatus({ status, statusError, className }: MessageStatusProps) {
  const Icon = icons[status]
  if (!Icon) return null
  const label = SMS_STATUS_LABELS[status]
  const isFailed = status === 'failed'
  const isDoubtful = status === 'undelivered' || status === 'delivered_as_text'
  return (
    <Tooltip>
      <TooltipTrigger asChild>
        <span
          role="img"
          aria-label={label}
          className={cn(
            'inline-flex items-center gap-1 rounded-full text-2xs',
            (isFailed || isDoubtful) && 'bg-card px-1.5 py-0.5',
            isFailed && 'text-destructive',
            isDoubtful && 'text-hold',
            !isFailed && !isDoubtful && 'opacity-80',
            className,
          )}
        >
          <Icon className="size-3.5" />
          {isFailed && label}
        </span>
      </TooltipTrigger>
      <TooltipContent side="bottom">{[label, statusError].filter(Boolean).join(' · ')}</TooltipContent>
    </Tooltip>
  )
}
