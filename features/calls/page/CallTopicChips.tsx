import { TopicChip } from '@/features/history/TopicChip'
import { Tooltip, TooltipContent, TooltipTrigger } from '@/ui/overlays/Tooltip'

const MOST_TOPICS = 3

/** The first topics of a call. The others are told by their number, and by name when it is pointed at. */
export function CallTopicChips({ topics = [] }: { topics?: readonly string[] }) {
  if (topics.length === 0) return null
  const others = topics.slice(MOST_TOPICS)
  return (
    // They get what the text beside them leaves free. What has no room wraps out of sight whole, not cut:
    // the first one too, as an empty item stands before it.
    <span className="flex h-5 min-w-0 flex-1 flex-wrap gap-1 overflow-hidden before:h-5">
      {topics.slice(0, MOST_TOPICS).map(topic => (
        <TopicChip key={topic} className="block max-w-full truncate leading-5">
          {topic}
        </TopicChip>
      ))}
      {others.length > 0 && (
        <Tooltip>
          <TooltipTrigger asChild>
            <TopicChip>+{others.length}</TopicChip>
          </TooltipTrigger>
          <TooltipContent className="whitespace-pre-line">{others.join('\n')}</TooltipContent>
        </Tooltip>
      )}
    </span>
  )
}
