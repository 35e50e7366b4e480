import { Captions, CaptionsOff, CircleAlert, Ear, KeyRound, LoaderCircle, RotateCw } from 'lucide-react'
import type { ComponentProps } from 'react'
import type { LiveTranscriptStatus } from '@/features/softphone/transcript/liveTranscriptStore'
import { Button } from '@/ui/controls/Button'
import { EmptyState } from '@/ui/EmptyState'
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
      <Message
        icon={<KeyRound />}
        title="ElevenLabs API key needed"
        hint={
          <>
            Set <code>MARNU_ELEVENLABS_API_KEY</code> in <code>app/pages/.env.local</code>, or add a key here.
          </>
        }
      >
        <TranscriptKeyForm hasApiKey={hasApiKey} onSaved={canRetry ? onRetry : undefined} />
      </Message>
    )
  }
  if (status === 'error') {
    return (
      <Message
        icon={<CircleAlert className="text-destructive" />}
        title="Transcript unavailable"
        hint={error || 'Something went wrong.'}
      >
        {canRetry && (
          <Button type="button" variant="outline" size="sm" onClick={onRetry}>
            <RotateCw />
            Try again
          </Button>
        )}
      </Message>
    )
  }
  if (!enabled) {
    return (
      <Message
        icon={<CaptionsOff />}
        title="Live transcript is off"
        hint="Switch it on to read the conversation as it happens."
      />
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
        <Message icon={<Ear />} title="Listening for speech" hint="Words appear here as they are spoken." />
      )
    case 'ended':
      return <Message icon={<Captions />} title="Nothing was transcribed." />
    default:
      return (
        <Message
          icon={<Captions />}
          title="No transcript yet"
          hint="Starts automatically when you listen in on a call."
        />
      )
  }
}

const Message = (props: ComponentProps<typeof EmptyState>) => <EmptyState className="min-h-full" {...props} />
