import { useLiveTranscriptStore } from '@/features/softphone/transcript/liveTranscriptStore'

/** What is being said, under the call that is listened to. */
export function LiveSubtitleLine() {
  const status = useLiveTranscriptStore(s => s.status)
  const lastLine = useLiveTranscriptStore(s => s.segments.at(-1)?.text)
  const interim = useLiveTranscriptStore(s => s.interim)
  const error = useLiveTranscriptStore(s => s.error)
  if (status === 'off') return null
  const waiting =
    status === 'error'
      ? (error ?? 'Transcript unavailable')
      : status === 'live'
        ? 'Listening…'
        : 'Starting subtitles…'
  return (
    <p aria-live="polite" className="line-clamp-2 text-ui wrap-anywhere">
      {lastLine || interim ? (
        <>
          {lastLine && `${lastLine} `}
          <span className="text-muted-foreground">{interim}</span>
        </>
      ) : (
        <span className="text-muted-foreground">{waiting}</span>
      )}
    </p>
  )
}
