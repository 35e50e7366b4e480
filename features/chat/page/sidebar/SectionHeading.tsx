import { ChevronDown, Plus } from 'lucide-react'
import { cn } from '@/core/cn'
import { IconButton } from '@/ui/controls/IconButton'
import type { ShownSection } from './useShownRows'

interface SectionHeadingProps {
  title: string
  isFolded: boolean
  /** Without it the section always shows its rows. */
  onToggleFold?(): void
  onCreateChannel?(): void
}

export function SectionHeading({ title, isFolded, onToggleFold, onCreateChannel }: SectionHeadingProps) {
  if (!onToggleFold) {
    return (
      <h2 className="px-4 py-1 text-2xs font-medium text-muted-foreground @max-[13rem]:sr-only">{title}</h2>
    )
  }
  return (
    <div className="flex items-center">
      <h2 className="min-w-0 flex-1">
        <button
          type="button"
          aria-expanded={!isFolded}
          onClick={onToggleFold}
          className="flex h-7 w-full items-center gap-1 rounded-md px-2 text-2xs font-medium text-muted-foreground outline-none hover:text-foreground focus-visible:ring-2 focus-visible:ring-ring focus-visible:ring-inset"
        >
          <ChevronDown className={cn('size-3 transition-transform', isFolded && '-rotate-90')} />
          {title}
        </button>
      </h2>
      {onCreateChannel && (
        <IconButton label="Create channel" onClick={onCreateChannel} className="size-6 [&_svg]:size-3.5">
          <Plus />
        </IconButton>
      )}
    </div>
  )
}

type MoreRowsProps = Pick<ShownSection, 'hiddenCount' | 'canShrink' | 'showMore' | 'showLess'>

/** Reveals more of the rooms that are loaded, or fewer. */
export function MoreRows({ hiddenCount, canShrink, showMore, showLess }: MoreRowsProps) {
  if (hiddenCount === 0 && !canShrink) return null
  const buttonClass =
    'rounded-sm text-xs font-medium text-link outline-none hover:underline focus-visible:ring-[3px] focus-visible:ring-ring/50'
  return (
    <div className="flex gap-3 px-4 py-1 @max-[13rem]:justify-center @max-[13rem]:px-1">
      {hiddenCount > 0 && (
        <button type="button" onClick={showMore} className={buttonClass}>
          Load more ({hiddenCount})
        </button>
      )}
      {canShrink && (
        <button type="button" onClick={showLess} className={buttonClass}>
          Show less
        </button>
      )}
    </div>
  )
}
