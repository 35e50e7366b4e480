import { cn } from '@/core/cn'
import { isActive, type PhoneNumberRow } from './numberRows'

export function StatusMark({ row }: { row: PhoneNumberRow }) {
  const { status } = row
  return (
    <span className="flex min-w-0 items-center gap-1.5">
      <span
        aria-hidden
        className={cn('size-2 shrink-0 rounded-full', isActive(row) ? 'bg-online' : 'bg-muted-foreground/40')}
      />
      <span className="truncate">
        {status ? status.charAt(0).toUpperCase() + status.slice(1) : 'Unknown'}
      </span>
    </span>
  )
}

export function FeatureMarks({ row: { hasVoice, hasSms } }: { row: PhoneNumberRow }) {
  return (
    <>
      {hasVoice && <Mark>Voice</Mark>}
      {hasSms && <Mark>SMS</Mark>}
    </>
  )
}

const Mark = ({ children }: { children: string }) => (
  <span className="rounded-full bg-foreground/6 px-2 text-2xs/5">{children}</span>
)
