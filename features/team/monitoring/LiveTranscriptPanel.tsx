import { ArrowDown, Captions } from 'lucide-react'
import { memo, useEffect, useRef, useState } from 'react'
import { cn } from '@/core/cn'
import { useMonitorCall } from '@/features/softphone/activeCallsStore'
import {
  formatOffset,
  type LiveTranscriptStatus,
  selectHasApiKey,
  useLiveTranscriptStore,
} from '@/features/softphone/transcript/liveTranscriptStore'
import { Button } from '@/ui/controls/Button'
import { Switch } from '@/ui/controls/Switch'
import { TranscriptEmptyState } from './TranscriptEmptyState'

/** Written along while people speak. */
export function LiveTranscriptPanel({ className }: { className?: string }) {
  const hasText = useLiveTranscriptStore(s => s.segments.length > 0 || s.interim !== '')
  return (
    <section aria-label="Live transcript" className={cn('flex flex-col', className)}>
      <Header />
      {hasText ? <Conversation /> : <Empty />}
      <p className="border-t border-border px-4 py-2 text-2xs text-muted-foreground">
        Realtime speech-to-text by ElevenLabs Scribe v2. Both sides of the call are transcribed together.
      </p>
    </section>
  )
}

const statusLooks: Record<LiveTranscriptStatus, { label: string; dot: string }> = {
  off: { label: 'Off', dot: 'bg-muted-foreground/50' },
  connecting: { label: 'Connecting', dot: 'animate-pulse bg-away' },
  live: { label: 'Live', dot: 'animate-pulse bg-online' },
  reconnecting: { label: 'Reconnecting', dot: 'animate-pulse bg-away' },
  ended: { label: 'Ended', dot: 'bg-muted-foreground/50' },
  error: { label: 'Error', dot: 'bg-busy' },
}

function Header() {
  const { label, dot } = statusLooks[useLiveTranscriptStore(s => s.status)]
  const isEnabled = useLiveTranscriptStore(s => s.enabled)
  const switchLabel = isEnabled ? 'Turn live transcript off' : 'Turn live transcript on'
  return (
    <header className="flex h-11 shrink-0 items-center gap-2 border-b border-border px-4">
      <Captions className="size-4 text-muted-foreground" />
      <h2 className="font-semibold">Live transcript</h2>
      <span className="flex items-center gap-1.5 text-xs text-muted-foreground">
        <span className={cn('size-2 rounded-full', dot)} />
        {label}
      </span>
      <Switch
        className="ml-auto"
        aria-label={switchLabel}
        title={switchLabel}
        checked={isEnabled}
        onCheckedChange={useLiveTranscriptStore.getState().setEnabled}
      />
    </header>
  )
}

function Empty() {
  const status = useLiveTranscriptStore(s => s.status)
  const isEnabled = useLiveTranscriptStore(s => s.enabled)
  const hasApiKey = useLiveTranscriptStore(selectHasApiKey)
  const error = useLiveTranscriptStore(s => s.error)
  const callId = useMonitorCall()?.id
  return (
    <div aria-live="polite" className="min-h-0 flex-1 overflow-y-auto">
      <TranscriptEmptyState
        status={status}
        enabled={isEnabled}
        hasApiKey={hasApiKey}
        error={error}
        canRetry={callId !== undefined}
        onRetry={() => callId && void useLiveTranscriptStore.getState().start(callId)}
      />
    </div>
  )
}

/** Pixels from its end within which somebody still reads along. */
const AT_END = 24

/** Follows its end until the reader scrolls up. */
function Conversation() {
  const scroller = useRef<HTMLDivElement>(null)
  const text = useRef<HTMLOListElement>(null)
  /** As the reader last saw it: words that come while it scrolls are not what it scrolled away from. */
  const seenHeight = useRef(0)
  const [isFollowing, setFollowing] = useState(true)

  useEffect(() => {
    const list = scroller.current!
    const observer = new ResizeObserver(() => {
      seenHeight.current = list.scrollHeight
      if (isFollowing) list.scrollTop = list.scrollHeight
    })
    observer.observe(list)
    observer.observe(text.current!)
    return () => observer.disconnect()
  }, [isFollowing])

  return (
    <div className="relative flex min-h-0 flex-1 flex-col">
      <div
        ref={scroller}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll it
        tabIndex={0}
        role="log"
        aria-label="Conversation"
        aria-live="polite"
        aria-relevant="additions text"
        className="min-h-0 flex-1 overflow-y-auto outline-none focus-visible:ring-2 focus-visible:ring-ring focus-visible:ring-inset"
        onScroll={({ currentTarget: { scrollTop, clientHeight } }) =>
          setFollowing(seenHeight.current - scrollTop - clientHeight < AT_END)
        }
      >
        <ol ref={text} className="space-y-2.5 px-4 py-3">
          <Segments />
          <Interim />
        </ol>
      </div>
      {!isFollowing && (
        <Button
          type="button"
          variant="outline"
          size="sm"
          className="absolute bottom-3 left-1/2 h-7 -translate-x-1/2 rounded-full bg-popover text-xs shadow-pop dark:bg-popover"
          onClick={() => setFollowing(true)}
        >
          <ArrowDown />
          Jump to latest
        </Button>
      )}
    </div>
  )
}

const lineClass = 'grid grid-cols-[2.75rem_1fr] text-ui wrap-anywhere'

const Segments = memo(function Segments() {
  const segments = useLiveTranscriptStore(s => s.segments)
  return segments.map(({ id, at, text }) => (
    <li key={id} className={lineClass}>
      <span className="text-2xs/[18px] text-muted-foreground tabular-nums">{formatOffset(at)}</span>
      <span>{text}</span>
    </li>
  ))
})

function Interim() {
  const interim = useLiveTranscriptStore(s => s.interim)
  if (!interim) return null
  return (
    <li className={cn(lineClass, 'text-muted-foreground')}>
      <span className="col-start-2">
        {interim}
        <span
          aria-hidden
          className="ml-0.5 inline-block h-3.5 w-0.5 animate-pulse bg-link align-text-bottom"
        />
      </span>
    </li>
  )
}
