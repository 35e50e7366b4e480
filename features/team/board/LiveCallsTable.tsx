import { ArrowDownLeft, ArrowUpRight, Captions, Headphones, Phone, PhoneOff } from 'lucide-react'
import { memo } from 'react'
import { cn } from '@/core/cn'
import { formatPhoneNumber } from '@/core/text/phoneText'
import { userDisplayName } from '@/core/text/text'
import { CompanyUserAvatar } from '@/features/directory/UserAvatar'
import { type MonitorMode, monitorModeOption } from '@/features/softphone/monitorModes'
import { HintButton } from '@/ui/controls/HintButton'
import { EmptyState } from '@/ui/EmptyState'
import { ElapsedTimer } from '../ElapsedTimer'
import { isSameLine, type LiveCallRow, peerLabelOf } from '../liveCallRows'
import { JoinCallMenu, type JoinOptions } from '../monitoring/JoinCallMenu'
import { LiveSubtitleLine } from '../monitoring/LiveSubtitleLine'
import { BoardTable, cardClass, lineClass } from './BoardTable'

/** What a line needs to let the viewer join its call. Has to stay the same, or every line draws itself anew. */
export interface Joining {
  canMonitor: boolean
  /** Why not. */
  disabledReason: string | null
  onJoin(call: LiveCallRow, mode: MonitorMode, options?: JoinOptions): void
}

interface LiveCallsTableProps extends Joining {
  calls: readonly LiveCallRow[]
  /** Of the leg that is listened to. */
  monitoredUuid: string | null
  monitorMode: MonitorMode
  isWide: boolean
  scroller: HTMLElement
  onLeave(): void
}

const columns = [
  ['Agent', 'w-[32%]'],
  ['Contact', ''],
  ['Status', 'w-30'],
  ['Actions', 'w-58'],
] as const

/** Every call that runs on the company's phone system. */
export function LiveCallsTable(props: LiveCallsTableProps) {
  const { calls, monitoredUuid, monitorMode, isWide, scroller, ...line } = props
  return (
    <section aria-labelledby="live-calls" className="space-y-2">
      <div className="flex items-center gap-1.5 px-1">
        <h2 id="live-calls" className="font-semibold">
          Live calls
        </h2>
        <span className="text-muted-foreground tabular-nums">· {calls.length}</span>
        <span className="ml-auto flex items-center gap-1.5 text-xs font-medium text-live">
          <span className="size-2 rounded-full bg-online" />
          Live
        </span>
      </div>
      {calls.length === 0 ? (
        <EmptyState
          className={cardClass}
          icon={<PhoneOff />}
          title="No live calls right now"
          hint="Calls show up here the moment they start."
        />
      ) : (
        <BoardTable
          label="Live calls"
          lines={calls}
          keyOf={call => call.uuid}
          lineHeight={isWide ? 52 : 64}
          columns={isWide ? columns : null}
          scroller={scroller}
        >
          {(call, tabIndex) => (
            <LiveCallLine
              call={call}
              monitorMode={call.uuid === monitoredUuid ? monitorMode : null}
              isWide={isWide}
              tabIndex={tabIndex}
              {...line}
            />
          )}
        </BoardTable>
      )}
    </section>
  )
}

interface LiveCallLineProps extends Joining {
  call: LiveCallRow
  /** Only of the call that is listened to. */
  monitorMode: MonitorMode | null
  isWide: boolean
  tabIndex: number
  onLeave(): void
}

const LiveCallLine = memo(function LiveCallLine({ isWide, ...props }: LiveCallLineProps) {
  const { call, monitorMode, tabIndex } = props
  const { member, extension } = call
  const isMonitored = monitorMode !== null
  const name = member ? userDisplayName(member) : 'Not assigned'
  const avatar = member ? (
    <CompanyUserAvatar user={member} withPresence />
  ) : (
    <span className="flex size-8 shrink-0 items-center justify-center rounded-full bg-foreground/6 text-muted-foreground">
      <Phone className="size-4" />
    </span>
  )

  if (!isWide) {
    return (
      <li
        data-line={call.uuid}
        tabIndex={tabIndex}
        className={cn('px-3 py-2', lineClass, isMonitored && monitoredLineClass)}
      >
        <div className="flex items-center gap-2.5">
          {avatar}
          <div className="min-w-0 flex-1">
            <div className="truncate">
              <span className="font-medium">{name}</span>
              {extension && <span className="text-muted-foreground"> · Ext. {extension}</span>}
            </div>
            <Peer call={call} className="text-xs text-muted-foreground" />
          </div>
          <div className="flex shrink-0 flex-col items-end gap-1">
            <Status call={call} />
            <Actions {...props} />
          </div>
        </div>
        {isMonitored && (
          <div className="mt-1 pl-10.5 empty:hidden">
            <LiveSubtitleLine />
          </div>
        )}
      </li>
    )
  }

  return (
    <>
      <tr
        data-line={call.uuid}
        tabIndex={tabIndex}
        className={cn('h-13', lineClass, isMonitored && monitoredRowClass)}
      >
        <td className="py-1.5 pr-3 pl-4">
          <div className="flex items-center gap-2.5">
            {avatar}
            <div className="min-w-0">
              <div className="truncate font-medium">{name}</div>
              <div className="truncate text-xs text-muted-foreground">
                {extension ? `Ext. ${extension}` : member?.email || 'Trunk leg'}
              </div>
            </div>
          </div>
        </td>
        <td className="px-3 py-1.5" title={call.direction === 'outbound' ? 'Outbound call' : 'Inbound call'}>
          <Peer call={call} />
          <div className="truncate pl-5 text-xs text-muted-foreground">{wayOf(call)}</div>
        </td>
        <td className="px-3 py-1.5">
          <Status call={call} />
        </td>
        <td className="py-1.5 pr-4 pl-3">
          <Actions {...props} />
        </td>
      </tr>
      {isMonitored && (
        <tr className={monitoredRowClass}>
          <td colSpan={columns.length} className="pr-4 pb-2 pl-14.5 empty:p-0">
            <LiveSubtitleLine />
          </td>
        </tr>
      )}
    </>
  )
}, isSameLine)

const monitoredLineClass = 'bg-accent shadow-[inset_3px_0_0_var(--color-primary)]'
const monitoredRowClass = 'bg-accent [&>td:first-child]:shadow-[inset_3px_0_0_var(--color-primary)]'

function Peer({ call, className }: { call: LiveCallRow; className?: string }) {
  const isOutbound = call.direction === 'outbound'
  const Arrow = isOutbound ? ArrowUpRight : ArrowDownLeft
  return (
    <div className={cn('flex items-center gap-1.5', className)}>
      <Arrow
        role="img"
        aria-label={isOutbound ? 'Outbound' : 'Inbound'}
        className="size-3.5 shrink-0 text-muted-foreground"
      />
      <span className="truncate tabular-nums">{peerLabelOf(call)}</span>
    </div>
  )
}

/** How the call came about, below the other end: inside the company or over one of its numbers. */
function wayOf({ peerMember, direction, callerNumber, destinationNumber }: LiveCallRow): string | null {
  if (peerMember) return peerMember.sipExtension ? `Internal · Ext. ${peerMember.sipExtension}` : 'Internal'
  const own = direction === 'outbound' ? callerNumber : destinationNumber
  const isNumber = !own.startsWith('*') && own.replace(/\D/g, '').length >= 7
  return isNumber ? `via ${formatPhoneNumber(own)}` : null
}

function Status({ call: { state, answeredAt } }: { call: LiveCallRow }) {
  const isAnswered = state === 'answered'
  return (
    <span
      className={cn('flex items-center gap-1.5 text-xs font-medium', isAnswered ? 'text-live' : 'text-hold')}
    >
      <span className={cn('size-2 rounded-full', isAnswered ? 'bg-online' : 'animate-pulse bg-away')} />
      {!isAnswered ? 'Ringing' : answeredAt === null ? '—' : <ElapsedTimer since={answeredAt} />}
    </span>
  )
}

function Actions(props: Omit<LiveCallLineProps, 'isWide'>) {
  const { call, monitorMode, tabIndex, canMonitor, disabledReason, onJoin, onLeave } = props
  if (monitorMode) {
    return (
      <div className="flex items-center justify-end gap-1">
        <span className="flex min-w-0 items-center gap-1.5 text-xs font-medium text-link">
          <Headphones className="size-3.5 shrink-0" />
          <span className="truncate @max-lg:sr-only">{monitorModeOption(monitorMode).label}</span>
        </span>
        <HintButton variant="ghost" title="Leave this call" tabIndex={tabIndex} onClick={onLeave}>
          Leave
        </HintButton>
      </div>
    )
  }
  const isAnswered = call.state === 'answered'
  const subtitlesHint = canMonitor
    ? 'Live subtitles — read the call under this row, with no sound'
    : (disabledReason ?? '')
  return (
    <div className="flex items-center justify-end gap-1">
      <HintButton
        iconOnly
        variant="ghost"
        aria-label="Live subtitles"
        title={isAnswered ? subtitlesHint : "Still ringing — subtitles start once it's answered"}
        disabled={!canMonitor || !isAnswered}
        tabIndex={tabIndex}
        onClick={() => onJoin(call, 'listen', { transcriptOnly: true })}
      >
        <Captions />
      </HintButton>
      <JoinCallMenu
        variant="outline"
        disabled={!canMonitor || !isAnswered}
        disabledReason={joinHintOf(call, disabledReason)}
        tabIndex={tabIndex}
        onJoin={(mode, options) => onJoin(call, mode, options)}
      />
    </div>
  )
}

/** Why a call cannot be joined. */
export function joinHintOf({ state }: LiveCallRow, disabledReason: string | null): string | null {
  return state === 'answered' ? disabledReason : "Still ringing — join once it's answered"
}
