import type { LucideIcon } from 'lucide-react'
import { cn } from '@/core/cn'
import { IconButton } from '../controls/IconButton'

interface FormatButtonProps {
  label: string
  Icon: LucideIcon
  isActive: boolean
  onClick(): void
}

/** Turns a format on and off; pressed while the caret stands in it. */
export const FormatButton = ({ label, Icon, isActive, onClick }: FormatButtonProps) => (
  <IconButton
    label={label}
    aria-pressed={isActive}
    // The text keeps its focus, and a phone its keyboard.
    onMouseDown={event => event.preventDefault()}
    onClick={onClick}
    className={cn('rounded-md', isActive && 'bg-accent text-link hover:text-link')}
  >
    <Icon />
  </IconButton>
)
