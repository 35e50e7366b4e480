import type { ReactNode } from 'react'
import { cn } from '@/core/cn'
import { NativeCheckmark } from '../native'

interface CheckRowProps {
  isChecked: boolean
  onToggle(): void
  disabled?: boolean
  className?: string
  children: ReactNode
}

/** A whole row to tick. */
export function CheckRow({ isChecked, onToggle, disabled, className, children }: CheckRowProps) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a native box can't hold the whole row
    <button
      type="button"
      role="checkbox"
      aria-checked={isChecked}
      disabled={disabled}
      onClick={onToggle}
      className={cn(
        'flex h-8 w-full min-w-0 items-center gap-2.5 rounded-md px-2 text-left outline-none',
        'hover:bg-foreground/4 focus-visible:ring-2 focus-visible:ring-ring focus-visible:ring-inset disabled:opacity-50',
        className,
      )}
    >
      <NativeCheckmark checked={isChecked} />
      {children}
    </button>
  )
}
