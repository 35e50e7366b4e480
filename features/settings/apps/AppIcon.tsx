import { cn } from '@/core/cn'
import type { AppCatalogEntry } from './appCatalog'

const tints: Record<AppCatalogEntry['tint'], string> = {
  'chart-1': 'bg-chart-1/12 text-chart-1',
  'chart-2': 'bg-chart-2/12 text-chart-2',
  'chart-3': 'bg-chart-3/12 text-chart-3',
  'chart-4': 'bg-chart-4/12 text-chart-4',
  'chart-5': 'bg-chart-5/12 text-chart-5',
  primary: 'bg-accent text-link',
}

const sizes = {
  sm: 'size-5 rounded-[5px] [&>svg]:size-3',
  md: 'size-9 rounded-lg [&>svg]:size-[18px]',
  lg: 'size-14 rounded-xl [&>svg]:size-7',
}

/** An app's drawing on a tile in its colour; one still to come is dimmed. */
export function AppIcon({ app, size = 'md' }: { app: AppCatalogEntry; size?: keyof typeof sizes }) {
  return (
    <span
      aria-hidden
      className={cn(
        'flex shrink-0 items-center justify-center',
        sizes[size],
        tints[app.tint],
        app.comingSoon && 'opacity-50',
      )}
    >
      <app.icon />
    </span>
  )
}
