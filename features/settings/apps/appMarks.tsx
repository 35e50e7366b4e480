import { Link } from 'react-router'
import { cn } from '@/core/cn'
import { Badge } from '@/ui/Badge'
import type { AppStatus } from './appStates'

const labels: Record<AppStatus, string> = {
  installed: 'Installed',
  available: 'Not added',
  'admin-only': 'Admins only',
  'coming-soon': 'Coming soon',
}

export function AppStatusBadge({ status }: { status: AppStatus }) {
  return (
    <Badge
      variant="secondary"
      className={cn(status === 'installed' ? 'bg-live/12 text-live' : 'text-muted-foreground')}
    >
      {labels[status]}
    </Badge>
  )
}

/** Leads to what wants the user's attention. */
export function AttentionPill({ text, href }: { text: string; href: string }) {
  return (
    <Link
      to={href}
      className="relative inline-flex items-center gap-1.5 rounded-full bg-destructive/10 px-2 py-0.5 text-xs font-medium whitespace-nowrap text-destructive outline-none hover:underline focus-visible:ring-[3px] focus-visible:ring-ring/50"
    >
      <span aria-hidden className="size-1.5 rounded-full bg-current" />
      {text}
    </Link>
  )
}
