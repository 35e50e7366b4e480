import { type ReactNode, useState } from 'react'
import { toast } from 'sonner'
import { cn } from '@/core/cn'
import { actionErrorMessage } from '@/core/services/failureText'
import type { UserPin } from '@/features/pins/pinsClient'
import { useUserPinsStore } from '@/features/pins/userPinsStore'
import { type Point, PointerMenu } from '@/ui/overlays/PointerMenu'

export function chipClass({ isActive = false, isLit = false, isCompany = false }): string {
  return cn(
    'no-drag inline-flex h-7 shrink-0 items-center gap-1.5 rounded-md px-2 text-ui font-medium outline-none transition-colors focus-visible:ring-[3px] focus-visible:ring-ring/50',
    isActive ? 'bg-accent text-link' : 'text-muted-foreground hover:bg-foreground/4 hover:text-foreground',
    isLit && 'bg-foreground/8 text-foreground',
    isCompany && 'border border-border',
  )
}

export function unpin(pin: UserPin): void {
  useUserPinsStore
    .getState()
    .removePin(pin.id)
    .catch(error => toast.error(actionErrorMessage(error, 'change the toolbar')))
}

/** The menu of a chip, below its start, for a right-click or the menu key. */
export function useChipMenu(entries: ReactNode) {
  const [point, setPoint] = useState<Point | null>(null)
  return {
    isMenuOpen: point !== null,
    openMenu(event: React.MouseEvent) {
      event.preventDefault()
      const { left, bottom } = event.currentTarget.getBoundingClientRect()
      setPoint({ x: left, y: bottom + 4 })
    },
    menu: (
      <PointerMenu point={point} onClose={() => setPoint(null)} className="w-52">
        {entries}
      </PointerMenu>
    ),
  }
}
