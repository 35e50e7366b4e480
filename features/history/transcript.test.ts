import { expect, it } from 'vitest'
import type { TranscriptWord } from './historyRecords'
import { formatGapDuration, parseTranscript, silenceBefore } from './transcript'

const said = (speaker: number, text: string, start: number, end: number): TranscriptWord => ({
  text,
  start,
  end,
  type: 'word',
  speaker_id: `speaker_${speaker}`,
})

it('begins a new segment whenever the speaker changes', () => {
  const { segments } = parseTranscript({
    words: [
      said(1, 'Hello', 0, 0.4),
      { text: ' ', start: 0.4, end: 0.5, type: 'spacing', speaker_id: 'speaker_0' },
      said(1, 'there', 0.5, 0.9),
      said(0, 'Hi', 1, 1.2),
      { ...said(1, '(laughs)', 4.2, 5), type: 'audio_event' },
    ],
  })
  expect(segments.map(({ id, speaker, text }) => [id, speaker, text])).toEqual([
    [1, 'Speaker 1', 'Hello there'],
    [2, 'Speaker 0', 'Hi'],
    [3, 'Speaker 1', '(laughs)'],
  ])
  expect(segments[0]).toMatchObject({ startTime: 0, endTime: 0.9 })
  expect([0, 1, 2].map(index => silenceBefore(segments, index))).toEqual([null, null, 3])
})

it.each([
  [undefined, undefined],
  ['', undefined],
  ['First\n\n Second \n ', ['First', 'Second', '']],
])('reads the summary %j', (summary, text) => {
  const parsed = parseTranscript({ summary })
  expect(parsed).toMatchObject({ segments: [], summaryFailed: text === undefined })
  expect(parsed.summary?.text).toEqual(text)
})

it.each([
  [7, '7s'],
  [59.6, '1m 00s'],
  [125, '2m 05s'],
])('writes %d seconds as %s', (seconds, text) => expect(formatGapDuration(seconds)).toBe(text))
