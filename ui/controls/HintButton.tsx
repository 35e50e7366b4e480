import { cn } from '@/core/cn'
import { NATIVE_BUTTON_CLASS } from '../native'
import { Button, type ButtonProps } from './Button'

interface HintButtonProps extends ButtonProps {
  title: string
  /** Round, for a single icon. */
  iconOnly?: boolean
}

/** A small button whose hover text shows also while it is disabled: there it says why. */
export function HintButton({ iconOnly = false, className, ...props }: HintButtonProps) {
  return (
    <Button
      type="button"
      size="sm"
      className={cn(
        NATIVE_BUTTON_CLASS,
        'gap-1.5 px-2.5 disabled:pointer-events-auto [&_svg:not([class*=size-])]:size-3.5',
        iconOnly && 'w-7 rounded-full px-0 text-muted-foreground [&_svg:not([class*=size-])]:size-4',
        className,
      )}
      {...props}
    />
  )
}
