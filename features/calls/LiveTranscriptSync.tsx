import { useEffect } from 'react'
import { useMonitorCall } from '@/features/softphone/activeCallsStore'
import { useLiveTranscriptStore } from '@/features/softphone/transcript/liveTranscriptStore'
import { phaseOf } from './liveCalls'

/** Lets quick changes settle, and a new call's sound arrive. */
const START_DELAY = 300

/** Writes along with the call that is listened to, for as long as it is up and the user wants it. */
export function LiveTranscriptSync() {
  const call = useMonitorCall()
  const callId = call && phaseOf(call) === 'up' ? call.id : null
  const isEnabled = useLiveTranscriptStore(s => s.enabled)
  const language = useLiveTranscriptStore(s => s.language)

  // biome-ignore lint/correctness/useExhaustiveDependencies: another language needs another transcript
  useEffect(() => {
    const { start, stop } = useLiveTranscriptStore.getState()
    if (!callId || !isEnabled) return stop()
    const timer = setTimeout(() => void start(callId), START_DELAY)
    return () => clearTimeout(timer)
  }, [callId, isEnabled, language])
  return null
}
