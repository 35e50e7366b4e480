import { Ellipsis, Sparkles } from 'lucide-react'
import { useState } from 'react'
import { Chip } from '@/ui/Chip'
import { LateMenu } from '@/ui/overlays/LateMenu'

const listOptions = () => import('./ListOptions')

/** Pixels; the rows begin below it. */
export const FILTERS_HEIGHT = 48

interface ConversationFiltersProps {
  unreadOnly: boolean
  onChange(unreadOnly: boolean): void
}

/** What the list shows. It stays in view while the rows scroll under it. */
export function ConversationFilters({ unreadOnly, onChange }: ConversationFiltersProps) {
  const [isMenuOpen, setMenuOpen] = useState(false)
  return (
    <div
      className="@container sticky top-0 z-10 flex items-center gap-1.5 bg-background px-3"
      style={{ height: FILTERS_HEIGHT }}
    >
      <Chip isActive={!unreadOnly} onClick={() => onChange(false)}>
        All
      </Chip>
      <Chip isActive={unreadOnly} onClick={() => onChange(true)}>
        Unread
      </Chip>
      <Chip
        disabled
        className="border border-transparent text-foreground @max-[16rem]:hidden [background:linear-gradient(var(--color-background),var(--color-background))_padding-box,linear-gradient(100deg,var(--color-link),var(--color-chart-5),var(--color-chart-6))_border-box]"
      >
        <Sparkles />
        Avrel AI
      </Chip>
      <span className="flex-1" />
      <LateMenu
        label="List options"
        icon={<Ellipsis />}
        load={listOptions}
        menuProps={{}}
        open={isMenuOpen}
        onOpenChange={setMenuOpen}
      />
    </div>
  )
}
