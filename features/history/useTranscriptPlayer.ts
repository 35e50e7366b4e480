import { useCallback, useMemo, useRef, useState } from 'react'
import type { MediaPlayerHandle } from '@/ui/media/MediaPlayer'
import type { ConversationItem } from './historyRecords'
import { parseTranscript } from './transcript'

/** Ties the player of a recording to the reader of its transcript: each follows the other. */
export function useTranscriptPlayer({ transcript }: ConversationItem) {
  const ref = useRef<MediaPlayerHandle>(null)
  /** Seconds. */
  const [currentTime, setCurrentTime] = useState(0)
  const onSeek = useCallback((seconds: number) => {
    ref.current?.seek(seconds)
    setCurrentTime(seconds)
  }, [])
  const segments = useMemo(() => (transcript ? parseTranscript(transcript).segments : []), [transcript])
  return { player: { ref, onTimeUpdate: setCurrentTime }, reader: { segments, currentTime, onSeek } }
}
