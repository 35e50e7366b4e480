import { ChevronsUpDown } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { cn } from '@/core/cn'
import { NATIVE_PICKER_CLASS } from '../native'
import { Popover, PopoverContent, PopoverTrigger } from '../overlays/Popover'
import { Button } from './Button'

interface PickerBoxProps {
  /** Names the field. */
  label: string
  /** What is chosen, or in grey what to do. */
  text: ReactNode
  isEmpty: boolean
  disabled?: boolean
  align: 'start' | 'end'
  className?: string
  /** A list with a search of its own; it is drawn only while it is open. */
  children(close: () => void): ReactNode
}

/** A field like a select's, for a choice among so many that one has to search. */
export function PickerBox({ label, text, isEmpty, disabled, align, className, children }: PickerBoxProps) {
  const [isOpen, setOpen] = useState(false)
  return (
    <Popover open={isOpen} onOpenChange={setOpen} modal>
      <PopoverTrigger asChild>
        <Button
          type="button"
          variant="outline"
          role="combobox"
          aria-label={label}
          aria-expanded={isOpen}
          disabled={disabled}
          className={`${NATIVE_PICKER_CLASS} w-full`}
        >
          <span className={cn('truncate', isEmpty && 'text-muted-foreground')}>{text}</span>
          <ChevronsUpDown className="size-3.5 text-muted-foreground" />
        </Button>
      </PopoverTrigger>
      <PopoverContent align={align} className={cn('w-(--radix-popover-trigger-width) p-0', className)}>
        {children(() => setOpen(false))}
      </PopoverContent>
    </Popover>
  )
}
