import { LoaderCircle, Sparkles } from 'lucide-react'
import { useMemo, useState } from 'react'
import { cn } from '@/core/cn'
import { useConversationsStore } from './conversationsStore'
import type { CallTranscript, ConversationItem, Direction } from './historyRecords'
import { isOurSide, parseTranscript, summaryPoints } from './transcript'

/** What a recorded call was about. Nothing when no transcript will come. */
export function CallSummary({ item, embedded }: { item: ConversationItem; embedded: boolean }) {
  const { transcript, direction } = item
  const [showsTranscript, setShowsTranscript] = useState(false)
  if (transcript === null) return null

  const points = transcript ? summaryPoints(transcript) : []
  const toggle = () => setShowsTranscript(!showsTranscript)
  const open = () => useConversationsStore.getState().setSelectedItem(item)
  return (
    <div className="mx-3 border-t border-border pt-2.5 pb-3">
      <div className="flex flex-wrap items-center gap-x-2 gap-y-0.5">
        <span className="font-semibold">Summary</span>
        <span className="inline-flex items-center gap-1 rounded-full bg-foreground/6 px-2 text-[10px]/4 text-muted-foreground">
          <Sparkles className="size-2.5" />
          Powered by avrel AI
        </span>
        <button
          type="button"
          onClick={embedded ? toggle : open}
          className="ml-auto rounded text-xs font-medium text-link outline-none hover:underline focus-visible:ring-[3px] focus-visible:ring-ring/50"
        >
          {showsTranscript ? 'Hide transcript' : 'View transcript'}
        </button>
      </div>
      {!transcript ? (
        <p className="mt-1.5 flex items-center gap-2 text-muted-foreground">
          <LoaderCircle className="size-3.5 animate-spin" />
          Generating summary...
        </p>
      ) : points.length > 0 ? (
        <ul className="mt-1.5 list-disc space-y-0.5 pl-4 marker:text-muted-foreground">
          {points.map((point, index) => (
            <li key={index}>{point}</li>
          ))}
        </ul>
      ) : (
        <p className="mt-1.5 text-muted-foreground">Summary is not available</p>
      )}
      {transcript?.topics && transcript.topics.length > 0 && (
        <div className="mt-2 flex flex-wrap gap-1">
          {transcript.topics.map(topic => (
            <span
              key={topic}
              className="inline-flex h-5 items-center rounded-full px-2 text-2xs text-muted-foreground ring-1 ring-border ring-inset dark:ring-foreground/14"
            >
              {topic}
            </span>
          ))}
        </div>
      )}
      {transcript && showsTranscript && <InlineTranscript transcript={transcript} direction={direction} />}
    </div>
  )
}

interface InlineTranscriptProps {
  transcript: CallTranscript
  direction: Direction
}

function InlineTranscript({ transcript, direction }: InlineTranscriptProps) {
  const { segments } = useMemo(() => parseTranscript(transcript), [transcript])
  if (segments.length === 0) return null
  return (
    <div className="mt-2.5 flex max-h-80 flex-col gap-2 overflow-y-auto border-t border-border pt-2.5">
      {segments.map(segment => {
        const isAgent = isOurSide(segment, direction)
        return (
          <div key={segment.id} className={cn('max-w-[85%] self-start', isAgent && 'self-end text-right')}>
            <div className="text-2xs text-muted-foreground tabular-nums">
              {isAgent ? 'Agent' : 'Caller'} · {clockOf(segment.startTime)}
            </div>
            <p
              className={cn(
                'inline-block rounded-lg bg-bubble px-2.5 py-1 text-left',
                isAgent && 'bg-accent',
              )}
            >
              {segment.text}
            </p>
          </div>
        )
      })}
    </div>
  )
}

/** "1:05" */
function clockOf(seconds: number): string {
  return `${Math.floor(seconds / 60)}:${String(Math.floor(seconds % 60)).padStart(2, '0')}`
}
