import { useSyncExternalStore } from 'react'
import { cn } from '@/core/cn'
import { formatCallDuration } from '@/features/softphone/callTiming'

/** One clock for every time on the screen; it runs while somebody looks at it. */
const viewers = new Set<() => void>()
let ticker: ReturnType<typeof setInterval> | undefined
let second = 0

function followClock(redraw: () => void): () => void {
  viewers.add(redraw)
  ticker ??= setInterval(() => {
    second = Math.floor(Date.now() / 1000)
    for (const redraw of viewers) redraw()
  }, 1000)
  return () => {
    viewers.delete(redraw)
    if (viewers.size > 0) return
    clearInterval(ticker)
    ticker = undefined
  }
}

interface ElapsedTimerProps {
  /** Epoch. */
  since: number
  className?: string
}

/** Redraws itself every second, and nothing around it. */
export function ElapsedTimer({ since, className }: ElapsedTimerProps) {
  useSyncExternalStore(followClock, () => second)
  // The PBX may have another idea of the time.
  const seconds = Math.max(0, Math.floor((Date.now() - since) / 1000))
  return (
    <span role="timer" className={cn('tabular-nums', className)}>
      {formatCallDuration(seconds)}
    </span>
  )
}
