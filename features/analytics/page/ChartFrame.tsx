import type { ReactNode } from 'react'
import { cn } from '@/core/cn'
import { Skeleton } from '@/ui/Skeleton'

export const cardClass = 'min-w-0 rounded-xl bg-card shadow-card ring-1 ring-border'

const CHART_HEIGHT = 260

export const Dot = ({ color }: { color: string }) => (
  <span aria-hidden className="size-2 shrink-0 rounded-full" style={{ background: color }} />
)

interface ChartCardProps {
  title: string
  description?: string
  className?: string
  children: ReactNode
}

export function ChartCard({ title, description, className, children }: ChartCardProps) {
  return (
    <section aria-label={title} className={cn(cardClass, 'flex flex-col px-4 pt-3 pb-4', className)}>
      <h2 className="font-semibold">{title}</h2>
      {description && <p className="mb-3 text-xs text-muted-foreground">{description}</p>}
      <div className="my-auto">{children}</div>
    </section>
  )
}

export function ChartSkeleton({ height = CHART_HEIGHT }: { height?: number }) {
  return (
    <div role="status" aria-label="Loading" className="animate-late">
      <Skeleton style={{ height }} className="rounded-lg" />
    </div>
  )
}

export function ChartEmptyState({ height = CHART_HEIGHT }: { height?: number }) {
  return (
    <div
      style={{ height }}
      className="flex items-center justify-center rounded-lg border border-dashed border-border text-muted-foreground"
    >
      No calls in this period
    </div>
  )
}
