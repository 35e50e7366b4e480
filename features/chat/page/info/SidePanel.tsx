import { ArrowLeft, X } from 'lucide-react'
import type { ReactNode } from 'react'
import { cn } from '@/core/cn'
import { IconButton } from '@/ui/controls/IconButton'

interface SidePanelProps {
  title: string
  onClose(): void
  isWide?: boolean
  /** Leads back inside the panel, under this name. */
  back?: { label: string; onClick(): void }
  children: ReactNode
}

/** Stands beside the messages; where they would have no room left, it covers them. */
export function SidePanel({ title, onClose, isWide = false, back, children }: SidePanelProps) {
  return (
    <aside
      aria-label={title}
      className={cn(
        'flex shrink-0 flex-col border-l border-border bg-background @max-[42rem]:absolute @max-[42rem]:inset-y-0 @max-[42rem]:right-0 @max-[42rem]:z-20 @max-[42rem]:max-w-full @max-[42rem]:shadow-pop',
        isWide ? 'w-80' : 'w-75',
      )}
    >
      <header className="flex h-14 shrink-0 items-center gap-1 border-b border-border px-3">
        {back && (
          <IconButton label={back.label} onClick={back.onClick}>
            <ArrowLeft />
          </IconButton>
        )}
        <h3 className="min-w-0 flex-1 truncate px-1 font-semibold">{title}</h3>
        <IconButton label="Close" onClick={onClose}>
          <X />
        </IconButton>
      </header>
      {children}
    </aside>
  )
}
