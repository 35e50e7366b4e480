import { formatCallDuration, useSecondsSince } from '@/features/softphone/callTiming'

/** The time since then. It redraws itself every second, and nothing around it. */
export function ElapsedTimer({ since }: { since: number }) {
  return (
    <span role="timer" className="tabular-nums">
      {formatCallDuration(useSecondsSince(since))}
    </span>
  )
}
