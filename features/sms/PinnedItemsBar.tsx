import {
  ChevronDown,
  type LucideIcon,
  MessageSquare,
  Phone,
  PhoneMissed,
  Pin,
  Voicemail,
  X,
} from 'lucide-react'
import { useState } from 'react'
import { cn } from '@/core/cn'
import { formatEventDateTime } from '@/core/eventTime'
import { IconButton } from '@/ui/IconButton'
import { Popover, PopoverContent, PopoverTrigger } from '@/ui/Popover'
import { useConversationsStore } from './conversationsStore'
import type { ConversationItem } from './historyRecords'
import { SortablePins } from './SortablePins'

const MAX_TICKS = 4

/** The pinned items of the open conversation: one press after the other leads through them. */
export function PinnedItemsBar({ conversationId }: { conversationId: number }) {
  const pins = useConversationsStore(s => s.pinnedItems)
  const [cursor, setCursor] = useState(0)
  const [isOpen, setOpen] = useState(false)
  if (pins.length === 0) return null
  const place = cursor % pins.length
  const items = pins.map(pin => pin.conversationItem)
  const jumpTo = (item: ConversationItem) =>
    void useConversationsStore.getState().fetchItemsAroundItem(conversationId, item.id)

  return (
    <div className="flex h-11 shrink-0 items-center gap-2 border-b border-border pr-3 pl-5">
      <Pin className="size-3.5 shrink-0 rotate-45 text-link" />
      {pins.length > 1 && (
        <span aria-hidden className="flex h-7 w-0.5 flex-col gap-0.5">
          {pins.slice(0, MAX_TICKS).map((pin, index) => (
            <span
              key={pin.id}
              className={cn('flex-1 rounded-full', index === place ? 'bg-link' : 'bg-foreground/15')}
            />
          ))}
        </span>
      )}
      <button
        type="button"
        onClick={() => {
          jumpTo(items[place]!)
          setCursor((place + 1) % pins.length)
        }}
        className="min-w-0 flex-1 rounded-md px-1.5 py-0.5 text-left outline-none hover:bg-foreground/4 focus-visible:ring-[3px] focus-visible:ring-ring/50"
      >
        <span className="block text-2xs font-medium text-link tabular-nums">
          Pinned{pins.length > 1 && ` ${place + 1}/${pins.length}`}
        </span>
        <Summary item={items[place]!} />
      </button>
      <Popover open={isOpen} onOpenChange={setOpen}>
        <PopoverTrigger asChild>
          <IconButton label="Show all pinned items">
            <ChevronDown />
          </IconButton>
        </PopoverTrigger>
        <PopoverContent align="end" className="w-80 p-0">
          <div className="flex items-center gap-2 border-b border-border px-3 py-2 font-semibold">
            Pinned
            <span className="text-xs font-normal text-muted-foreground tabular-nums">{pins.length}</span>
          </div>
          <PinnedItemList
            items={items}
            onJump={item => {
              jumpTo(item)
              setCursor(items.indexOf(item))
              setOpen(false)
            }}
          />
        </PopoverContent>
      </Popover>
    </div>
  )
}

interface PinnedItemListProps {
  items: readonly ConversationItem[]
  onJump(item: ConversationItem): void
}

function PinnedItemList({ items, onJump }: PinnedItemListProps) {
  const { unpinItem, reorderPinnedItems } = useConversationsStore.getState()
  return (
    <div className="max-h-80 overflow-y-auto p-1">
      <SortablePins ids={items.map(({ id }) => id)} onMove={(id, ids) => void reorderPinnedItems(id, ids)}>
        {(id, isCopy) => {
          const item = items.find(other => other.id === id)
          if (!item) return null
          const content = (
            <>
              <Summary item={item} />
              <span className="block text-2xs text-muted-foreground tabular-nums">
                {formatEventDateTime(item.createdAt)}
              </span>
            </>
          )
          if (isCopy) return <div className="px-4 py-1">{content}</div>
          return (
            <div className="group flex items-center gap-1 rounded pr-1 hover:bg-accent">
              <button
                type="button"
                title="Jump to message"
                onClick={() => onJump(item)}
                className="min-w-0 flex-1 rounded py-1 pl-4 text-left outline-none focus-visible:ring-2 focus-visible:ring-ring focus-visible:ring-inset"
              >
                {content}
              </button>
              <IconButton
                label="Unpin"
                onClick={() => void unpinItem(id)}
                className="size-6 opacity-0 group-hover:opacity-100 focus-visible:opacity-100"
              >
                <X className="size-3.5" />
              </IconButton>
            </div>
          )
        }}
      </SortablePins>
    </div>
  )
}

function Summary({ item }: { item: ConversationItem }) {
  const { icon: Icon, text } = pinnedItemSummary(item)
  const isMissed = Icon === PhoneMissed
  return (
    <span className="flex items-center gap-1.5 text-xs">
      <Icon className={cn('size-3.5 shrink-0', isMissed ? 'text-destructive' : 'text-muted-foreground')} />
      <span className="truncate">{text}</span>
    </span>
  )
}

export function pinnedItemSummary(item: ConversationItem): { icon: LucideIcon; text: string } {
  if (item.type === 'sms') return { icon: MessageSquare, text: item.message || 'Message' }
  if (item.recordingType === 'voicemail') return { icon: Voicemail, text: 'Voicemail' }
  if (item.missed) return { icon: PhoneMissed, text: 'Missed call' }
  return { icon: Phone, text: item.direction === 'outbound' ? 'Outgoing call' : 'Incoming call' }
}
