import type { LucideIcon } from 'lucide-react'
import { memo, useEffect, useState } from 'react'
import { cn } from '@/core/cn'

interface WorkspaceIconProps {
  /** "image:" and an address, "lucide:" and the name of an icon, or nothing. */
  icon: string | null
  /** The board's; its initial stands in for an icon. */
  name: string
  className?: string
}

/** Null for names that the icon set does not have. */
const loaded = new Map<string, LucideIcon | null>()
const loads = new Map<string, Promise<void>>()

/** Each drawing comes when a board first shows it. */
function loadIcon(name: string): Promise<void> {
  const load = loads.get(name) ?? readIcon(name)
  loads.set(name, load)
  return load
}

async function readIcon(name: string): Promise<void> {
  try {
    const { default: icons } = await import('lucide-react/dynamicIconImports')
    const read = Object.hasOwn(icons, name) ? icons[name as keyof typeof icons] : undefined
    loaded.set(name, read ? (await read()).default : null)
  } catch {
    // The next board that shows it tries again.
    loads.delete(name)
  }
}

export const WorkspaceIcon = memo(function WorkspaceIcon({ icon, name, className }: WorkspaceIconProps) {
  const [, source, reference] = /^([^:]+):(.+)$/s.exec(icon ?? '') ?? []
  const frame = cn('size-4 shrink-0 rounded-sm', className)
  if (source === 'image' && reference && /^https?:\/\//.test(reference)) {
    return <img src={reference} alt="" aria-hidden className={cn(frame, 'object-cover')} />
  }
  if (source === 'lucide' && reference) {
    return <NamedIcon key={reference} icon={reference} name={name} className={frame} />
  }
  return <Initial name={name} className={frame} />
})

function NamedIcon({ icon, name, className }: { icon: string; name: string; className: string }) {
  const [, redraw] = useState(0)
  useEffect(() => {
    if (!loaded.has(icon)) void loadIcon(icon).then(() => redraw(count => count + 1))
  }, [icon])
  const Icon = loaded.get(icon)
  if (Icon) return <Icon aria-hidden className={className} />
  return Icon === null ? <Initial name={name} className={className} /> : <span className={className} />
}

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
