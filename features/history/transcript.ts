import type { CallTranscript, Direction, TranscriptWord } from './historyRecords'

export interface TranscriptSegment {
  id: number
  /** Seconds from the start of the recording, as is `endTime`. */
  startTime: number
  endTime: number
  text: string
  speaker: string
  words: Pick<TranscriptWord, 'text' | 'start' | 'end'>[]
}

export interface ParsedTranscript {
  segments: TranscriptSegment[]
  summary?: { text: string[] }
  summaryFailed: boolean
}

/** Cuts a transcript where the speaker changes, and its summary into points. */
export function parseTranscript(transcript: CallTranscript): ParsedTranscript {
  const turns: TranscriptWord[][] = []
  for (const word of transcript.words ?? []) {
    if (word.type === 'spacing') continue
    const turn = turns.at(-1)
    if (turn && turn[0]!.speaker_id === word.speaker_id) turn.push(word)
    else turns.push([word])
  }
  return {
    segments: turns.map((words, index) => ({
      id: index + 1,
      startTime: words[0]!.start,
      endTime: words.at(-1)!.end,
      text: words.map(word => word.text).join(' '),
      speaker: `Speaker ${(words[0]!.speaker_id ?? 'speaker_0').replace('speaker_', '')}`,
      words: words.map(({ text, start, end }) => ({ text, start, end })),
    })),
    ...(transcript.summary && { summary: { text: summaryPoints(transcript) } }),
    summaryFailed: !transcript.summary,
  }
}

export function summaryPoints({ summary }: Pick<CallTranscript, 'summary'>): string[] {
  return (summary ?? '')
    .split('\n')
    .filter(line => line !== '')
    .map(line => line.trim())
}

/** The first speaker is whoever called. */
export function isOurSide({ speaker }: Pick<TranscriptSegment, 'speaker'>, direction: Direction): boolean {
  return (speaker === 'Speaker 0') === (direction === 'outbound')
}

const SHORTEST_SILENCE_SECONDS = 3

/** Seconds of silence before a segment, null when it is too short to mention. */
export function silenceBefore(segments: readonly TranscriptSegment[], index: number): number | null {
  const before = segments[index - 1]
  const here = segments[index]
  if (!before || !here) return null
  const seconds = here.startTime - before.endTime
  return seconds >= SHORTEST_SILENCE_SECONDS ? seconds : null
}

/** 7s, 2m 05s */
export function formatGapDuration(seconds: number): string {
  const whole = Math.round(seconds)
  if (whole < 60) return `${whole}s`
  return `${Math.floor(whole / 60)}m ${String(whole % 60).padStart(2, '0')}s`
}
