import { lazy, type ReactNode, Suspense, useState } from 'react'
import { Popover, PopoverContent, PopoverTrigger } from '@/ui/overlays/Popover'

const DueDatePopoverContent = lazy(() => import('./DueDatePopoverContent'))

interface DueDatePopoverProps {
  /** A local day, as "yyyy-MM-dd". */
  value: string | null
  onPick(day: string | null): void
  /** The button that opens it. */
  children: ReactNode
}

export function DueDatePopover({ value, onPick, children }: DueDatePopoverProps) {
  const [isOpen, setOpen] = useState(false)
  return (
    <Popover open={isOpen} onOpenChange={setOpen}>
      <PopoverTrigger asChild>{children}</PopoverTrigger>
      <PopoverContent align="start" className="w-auto p-0">
        <Suspense fallback={<div className="h-96 w-64" />}>
          <DueDatePopoverContent
            value={value}
            onPick={day => {
              setOpen(false)
              onPick(day)
            }}
          />
        </Suspense>
      </PopoverContent>
    </Popover>
  )
}
