import { cn } from '@/core/cn'
import { ScrollRow } from '@/ui/lists/ScrollRow'
import { CONVERSATION_TABS, type ConversationTab } from './conversationFilter'
import { UserFilter } from './UserFilter'

interface ConversationTabsProps {
  tab: ConversationTab
  userUuid: string | null
  onChange(tab: ConversationTab, userUuid: string | null): void
}

/** Narrows the history to one kind of item, and to what one colleague did. */
export function ConversationTabs({ tab, userUuid, onChange }: ConversationTabsProps) {
  return (
    <div className="@container flex items-center gap-2 border-b border-border px-5 text-ui">
      <ScrollRow className="-mx-1 -mb-px flex-1 gap-2 @max-[25rem]:gap-0.5">
        {CONVERSATION_TABS.map(({ id, label }) => (
          <button
            key={id}
            type="button"
            aria-pressed={id === tab}
            onClick={() => onChange(id, userUuid)}
            className={cn(
              'shrink-0 border-b-2 border-transparent px-1 py-2 text-muted-foreground outline-none transition-colors hover:text-foreground',
              'rounded-t-sm focus-visible:ring-2 focus-visible:ring-ring focus-visible:ring-inset',
              id === tab && 'border-primary font-medium text-foreground',
            )}
          >
            {label}
          </button>
        ))}
      </ScrollRow>
      <UserFilter userUuid={userUuid} onChange={uuid => onChange(tab, uuid)} />
    </div>
  )
}
