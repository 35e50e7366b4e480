import 'flag-icons/css/flag-icons.min.css'
import { cn } from '@/core/cn'

interface FlagIconProps {
  /** Two letters, in either case; anything else draws nothing. */
  code: string
  squared?: boolean
  className?: string
}

export function FlagIcon({ code, squared, className }: FlagIconProps) {
  if (code.length !== 2) return null
  return (
    <span
      role="img"
      aria-label={code}
      className={cn('inline-block', className, 'fi', `fi-${code.toLowerCase()}`, squared && 'fis')}
    />
  )
}
