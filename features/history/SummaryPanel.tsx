import { LoaderCircle, Sparkles } from 'lucide-react'
import type { ReactNode } from 'react'
import type { CallTranscript } from './historyRecords'
import { TopicChip } from './TopicChip'
import { summaryPoints } from './transcript'

interface SummaryPanelProps {
  /** Absent while it is being made. */
  transcript: CallTranscript | undefined
  /** Leads to the words themselves. */
  action?: ReactNode
}

/** What a recorded call was about, in a few points and topics. */
export function SummaryPanel({ transcript, action }: SummaryPanelProps) {
  const points = transcript ? summaryPoints(transcript) : []
  const topics = transcript?.topics ?? []
  return (
    <section>
      <div className="flex flex-wrap items-center gap-x-2 gap-y-0.5">
        <span className="font-semibold">Summary</span>
        <span className="inline-flex items-center gap-1 rounded-full bg-foreground/6 px-2 text-[10px]/4 text-muted-foreground">
          <Sparkles className="size-2.5" />
          Powered by avrel AI
        </span>
        {action}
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
      {topics.length > 0 && (
        <div className="mt-2 flex flex-wrap gap-1">
          {topics.map(topic => (
            <TopicChip key={topic}>{topic}</TopicChip>
          ))}
        </div>
      )}
    </section>
  )
}

/** The link beside the title of a summary. */
export function SummaryLink({ children, onClick }: { children: ReactNode; onClick(): void }) {
  return (
    <button
      type="button"
      onClick={onClick}
      className="ml-auto rounded text-xs font-medium text-link outline-none hover:underline focus-visible:ring-[3px] focus-visible:ring-ring/50"
    >
      {children}
    </button>
  )
}
