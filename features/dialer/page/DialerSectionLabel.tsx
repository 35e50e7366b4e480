import type { ReactNode } from 'react'

interface DialerSectionLabelProps {
  title: string
  note?: ReactNode
}

export function DialerSectionLabel({ title, note }: DialerSectionLabelProps) {
  return (
    <div className="mb-2 flex items-baseline justify-between gap-2">
      <h2 className="text-2xs font-semibold tracking-wide text-muted-foreground uppercase">{title}</h2>
      <span className="truncate text-2xs text-muted-foreground tabular-nums">{note}</span>
    </div>
  )
}
