import { lazy, memo, type ReactNode, Suspense } from 'react'
import { cn } from '@/core/cn'

interface WorkspaceIconProps {
  /** "image:" and an address, "lucide:" and the name of an icon, or nothing. */
  icon: string | null
  /** The board's; its initial stands in for an icon. */
  name: string
  className?: string
}

const NamedIcon = lazy(() =>
  import('./NamedIcon').catch(() => ({ default: ({ fallback }: { fallback: ReactNode }) => fallback })),
)

export const WorkspaceIcon = memo(function WorkspaceIcon({ icon, name, className }: WorkspaceIconProps) {
  const [, source, reference] = /^([^:]+):(.+)$/s.exec(icon ?? '') ?? []
  const frame = cn('size-4 shrink-0 rounded-sm', className)
  if (source === 'image' && reference && /^https?:\/\//.test(reference)) {
    return <img src={reference} alt="" aria-hidden className={cn(frame, 'object-cover')} />
  }
  if (source === 'lucide' && reference) {
    return (
      <Suspense fallback={<span className={frame} />}>
        <NamedIcon icon={reference} className={frame} fallback={<Initial name={name} className={frame} />} />
      </Suspense>
    )
  }
  return <Initial name={name} className={frame} />
})

const Initial = ({ name, className }: { name: string; className: string }) => (
  <span
    aria-hidden
    className={cn(
      'inline-flex items-center justify-center bg-muted text-[10px] font-semibold text-muted-foreground',
      className,
    )}
  >
    {[...name.trim()][0]?.toUpperCase() ?? '?'}
  </span>
)
