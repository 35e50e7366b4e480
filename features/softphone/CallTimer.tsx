import { cn } from '@/core/cn'
import type { ActiveCall } from './activeCall'
import { formatCallDuration, useCallDuration } from './callTiming'

interface CallTimerProps {
  call: ActiveCall
  className?: string
}

/** Redraws itself every second, and nothing around it. */
export function CallTimer({ call, className }: CallTimerProps) {
  return (
    <span role="timer" className={cn('tabular-nums', className)}>
      {formatCallDuration(useCallDuration(call))}
    </span>
  )
}

/** The end of a row of controls: how long the call lasts, or that it waits. */
export function HoldOrTimer({ call }: { call: ActiveCall }) {
  const className = 'w-11 shrink-0 text-right text-xs font-medium'
  if (call.isOnHold) return <span className={cn(className, 'text-hold')}>HOLD</span>
  return <CallTimer call={call} className={cn(className, 'text-live')} />
}
