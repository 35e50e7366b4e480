import { ArrowRight, Pause, Play, Radio } from 'lucide-react'
import type { ReactNode } from 'react'
import { cn } from '@/core/cn'
import { Button } from '@/ui/controls/Button'
import { DialerSectionLabel } from './DialerSectionLabel'
import { type DialerSession, inFlight } from './dialerSession'
import { LeadListPanel } from './LeadListPanel'
import { LineCard } from './LineCard'
import { LiveCallCard } from './LiveCallCard'
import { ScriptActivityTabs } from './ScriptActivityTabs'
import { SessionControls } from './SessionControls'
import { type DialerSessionControls, useDialerSession } from './useDialerSession'
import { type SessionChoices, useSessionChoices } from './useSessionChoices'

/** Works through a list of contacts, several at once, and puts the agent through to whoever answers. */
export default function ParallelDialerPage() {
  const choices = useSessionChoices()
  const session = useDialerSession(choices.settings)
  const { state } = session
  const flying = inFlight(state.lines)

  return (
    <div className="@container size-full min-w-0">
      {/* Without room for its columns the page is one, with the settings last. */}
      <div className="flex size-full @max-3xl:flex-col @max-3xl:overflow-y-auto">
        <aside className="flex w-90 shrink-0 flex-col gap-5 overflow-y-auto border-r border-border p-4 @max-3xl:order-last @max-3xl:w-auto @max-3xl:overflow-visible @max-3xl:border-t @max-3xl:border-r-0">
          <SessionControls session={session} choices={choices} />
        </aside>
        <div className="flex min-w-0 flex-1 flex-col @max-3xl:flex-none">
          <SessionHeader session={session} choices={choices} />
          <section className="shrink-0 border-b border-border px-5 pt-3 pb-4">
            <DialerSectionLabel
              title="Parallel lines"
              note={state.status === 'idle' ? 'idle' : `${flying.length} in flight`}
            />
            <div className="grid grid-cols-[repeat(auto-fill,minmax(128px,1fr))] gap-2">
              {state.lines.map(line => (
                <LineCard key={line.index} line={line} now={state.now} />
              ))}
            </div>
          </section>
          <div className="flex min-h-0 flex-1 @max-5xl:flex-col @max-5xl:overflow-y-auto @max-3xl:flex-none @max-3xl:overflow-visible">
            <div className="flex min-w-0 flex-1 flex-col overflow-y-auto @max-5xl:contents">
              {state.active && (state.status === 'connected' || state.status === 'wrapup') ? (
                <LiveCallCard
                  key={state.active.id}
                  state={state}
                  voicemailDrop={choices.settings.voicemailDrop}
                  onHangup={session.hangup}
                  onToggleMute={session.toggleMute}
                  onToggleHold={session.toggleHold}
                  onDisposition={session.disposition}
                />
              ) : (
                <DialStatusCard state={state} inFlightCount={flying.length} onStart={session.start} />
              )}
              <LeadListPanel
                leads={state.leads}
                activeId={state.active?.id}
                inFlightIds={flying.map(({ lead }) => lead!.id)}
              />
            </div>
            <ScriptActivityTabs state={state} />
          </div>
        </div>
      </div>
    </div>
  )
}

const badges = {
  idle: ['Ready', 'bg-foreground/6 text-muted-foreground'],
  dialing: ['Dialing', 'bg-live/12 text-live'],
  connected: ['On a call', 'bg-live/12 text-live'],
  wrapup: ['Wrap-up', 'bg-accent text-link'],
  paused: ['Paused', 'bg-hold/12 text-hold'],
} as const

interface SessionHeaderProps {
  session: DialerSessionControls
  choices: SessionChoices
}

function SessionHeader({ session, choices }: SessionHeaderProps) {
  const { status, queue, lines, pauseRequested } = session.state
  const [label, look] = badges[status]
  const isRunning = status === 'dialing' || status === 'connected'
  return (
    <header className="flex shrink-0 flex-wrap items-center gap-2 border-b border-border px-5 py-3">
      <div className="min-w-0 grow basis-48">
        <div className="flex items-center gap-2">
          <h2 className="truncate text-[15px]/5 font-semibold">{choices.campaign.name}</h2>
          <span
            role="status"
            className={cn(
              'inline-flex shrink-0 items-center gap-1 rounded-full px-2 text-2xs/5 font-medium',
              look,
            )}
          >
            {isRunning && <Radio className="size-3 animate-pulse" />}
            {label}
          </span>
        </div>
        <p className="truncate text-xs text-muted-foreground tabular-nums">
          {queue.length} in queue · caller ID {choices.callerId} · {lines.length} lines
        </p>
      </div>
      {status !== 'idle' && (
        <>
          {status === 'paused' ? (
            <Button variant="outline" size="sm" className="h-7 text-ui" onClick={session.resume}>
              <Play />
              Resume
            </Button>
          ) : (
            <Button
              variant="outline"
              size="sm"
              className="h-7 text-ui"
              disabled={status === 'wrapup' || pauseRequested}
              onClick={session.pause}
            >
              <Pause />
              {pauseRequested ? 'Pausing after call' : 'Pause'}
            </Button>
          )}
          <Button
            variant="outline"
            size="sm"
            className="h-7 text-ui"
            disabled={status === 'connected'}
            onClick={session.stop}
          >
            End session
          </Button>
        </>
      )}
    </header>
  )
}

interface DialStatusCardProps {
  state: DialerSession
  inFlightCount: number
  onStart(): void
}

function DialStatusCard({ state, inFlightCount, onStart }: DialStatusCardProps) {
  const { status, queue, lines } = state
  if (status === 'dialing') {
    return (
      <StatusCard icon={<Radio className="animate-pulse" />} title={`Dialing ${inFlightCount} numbers…`}>
        You'll be connected to the first live answer. Voicemails and busy signals are handled automatically.
      </StatusCard>
    )
  }
  if (status === 'paused') {
    return (
      <StatusCard icon={<Pause />} title="Session paused">
        No new numbers are being dialed. Resume when you're ready.
      </StatusCard>
    )
  }
  return (
    <StatusCard
      icon={<Play />}
      title="Ready to dial"
      action={
        <Button size="sm" className="mt-3" disabled={queue.length === 0} onClick={onStart}>
          Start dialing
          <ArrowRight />
        </Button>
      }
    >
      {queue.length} contacts queued. Up to {lines.length} numbers dial at once; you only hear live answers.
    </StatusCard>
  )
}

interface StatusCardProps {
  icon: ReactNode
  title: string
  action?: ReactNode
  children: ReactNode
}

function StatusCard({ icon, title, action, children }: StatusCardProps) {
  return (
    <section className="m-4 ml-5 flex shrink-0 flex-col items-center rounded-xl bg-card p-6 text-center shadow-card ring-1 ring-border">
      <span className="mb-2 flex size-10 items-center justify-center rounded-full bg-accent text-link [&_svg]:size-5">
        {icon}
      </span>
      <h2 className="font-semibold">{title}</h2>
      <p className="max-w-md text-xs text-balance text-muted-foreground">{children}</p>
      {action}
    </section>
  )
}
