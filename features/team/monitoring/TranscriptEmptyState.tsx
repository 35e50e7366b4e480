import { Captions, CaptionsOff, CircleAlert, Ear, KeyRound, LoaderCircle, RotateCw } from 'lucide-react'
import type { ReactNode } from 'react'
import type { LiveTranscriptStatus } from '@/features/softphone/transcript/liveTranscriptStore'
import { Button } from '@/ui/controls/Button'
import { TranscriptKeyForm } from './TranscriptKeyForm'

interface TranscriptEmptyStateProps {
  status: LiveTranscriptStatus
  enabled: boolean
  hasApiKey: boolean
  error: string | null
  /** There is a call to listen to. */
  canRetry: boolean
  onRetry(): void
}

/** Why there are no words, and what helps. */
export function TranscriptEmptyState(props: TranscriptEmptyStateProps) {
  const { status, enabled, hasApiKey, error, canRetry, onRetry } = props
  if (!hasApiKey) {
    return (
      <Message icon={<KeyRound />} title="ElevenLabs API key needed">
        <p>
          Set <code>MARNU_ELEVENLABS_API_KEY</code> in <code>app/pages/.env.local</code>, or add a key here.
        </p>
        <TranscriptKeyForm hasApiKey={hasApiKey} onSaved={canRetry ? onRetry : undefined} />
      </Message>
    )
  }
  if (status === 'error') {
    return (
      <Message icon={<CircleAlert className="text-destructive" />} title="Transcript unavailable">
        <p>{error || 'Something went wrong.'}</p>
        {canRetry && (
          <Button type="button" variant="outline" size="sm" className="mt-2" onClick={onRetry}>
            <RotateCw />
            Try again
          </Button>
        )}
      </Message>
    )
  }
  if (!enabled) {
    return (
      <Message icon={<CaptionsOff />} title="Live transcript is off">
        <p>Switch it on to read the conversation as it happens.</p>
      </Message>
    )
  }
  switch (status) {
    case 'connecting':
    case 'reconnecting':
      return (
        <Message
          icon={<LoaderCircle className="animate-spin" />}
          title={status === 'connecting' ? 'Connecting to ElevenLabs…' : 'Reconnecting…'}
        />
      )
    case 'live':
      return (
        <Message icon={<Ear />} title="Listening for speech">
          <p>Words appear here as they are spoken.</p>
        </Message>
      )
    case 'ended':
      return <Message icon={<Captions />} title="Nothing was transcribed." />
    default:
      return (
        <Message icon={<Captions />} title="No transcript yet">
          <p>Starts automatically when you listen in on a call.</p>
        </Message>
      )
  }
}

function Message({ icon, title, children }: { icon: ReactNode; title: string; children?: ReactNode }) {
  return (
    <div className="flex min-h-full flex-col items-center justify-center gap-1 px-8 py-6 text-center text-xs text-muted-foreground">
      <span className="mb-1 [&>svg]:size-6">{icon}</span>
      <p className="text-ui font-medium text-foreground">{title}</p>
      {children}
    </div>
  )
}
