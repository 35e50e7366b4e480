import { cn } from '@/core/cn'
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
    <div className="flex items-center gap-4 border-b border-border px-5 text-ui">
      {CONVERSATION_TABS.map(({ id, label }) => (
        <button
          key={id}
          type="button"
          aria-pressed={id === tab}
          onClick={() => onChange(id, userUuid)}
          className={cn(
            '-mb-px border-b-2 border-transparent py-2 text-muted-foreground outline-none transition-colors hover:text-foreground',
            'rounded-t-sm focus-visible:ring-[3px] focus-visible:ring-ring/50',
            id === tab && 'border-primary font-medium text-foreground',
          )}
        >
          {label}
        </button>
      ))}
      <UserFilter userUuid={userUuid} onChange={uuid => onChange(tab, uuid)} className="ml-auto" />
    </div>
  )
}
