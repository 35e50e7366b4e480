import { useAuthStore } from '@/core/session/session'
import { formatPhoneNumber } from '@/core/text/phoneText'
import { userDisplayName } from '@/core/text/text'
import type { ActiveCall } from '@/features/softphone/activeCall'
import { useActiveCallsStore } from '@/features/softphone/activeCallsStore'
import type { MonitorMode } from '@/features/softphone/monitorModes'
import { useLiveTranscriptStore } from '@/features/softphone/transcript/liveTranscriptStore'
import type { LiveCallRow } from '../liveCallRows'
import type { JoinOptions } from './JoinCallMenu'

/** The watched call, as it was when the viewer joined it. */
interface MonitorTarget
  extends Pick<LiveCallRow, 'uuid' | 'callerNumber' | 'destinationNumber' | 'direction' | 'answeredAt'> {
  memberUuid?: string
}

export function monitorTargetOf(call: ActiveCall | null): MonitorTarget | null {
  return (call?.monitorTarget as MonitorTarget | undefined) ?? null
}

export function monitorPhaseOf({ state, isOnHold }: ActiveCall): 'joining' | 'paused' | 'live' {
  if (state === 'connecting' || state === 'ringing') return 'joining'
  return isOnHold ? 'paused' : 'live'
}

/** Has the viewer's phone join a call; false when the viewer has none. */
export function joinCall(row: LiveCallRow, mode: MonitorMode, { transcriptOnly }: JoinOptions): boolean {
  const extension = useAuthStore.getState().user?.sipExtension
  if (!extension) return false
  if (transcriptOnly) useLiveTranscriptStore.getState().setEnabled(true)

  const { uuid, member, callerNumber, destinationNumber, direction, answeredAt } = row
  const target: MonitorTarget = {
    uuid,
    memberUuid: member?.uuid,
    callerNumber,
    destinationNumber,
    direction,
    answeredAt,
  }
  void useActiveCallsStore.getState().startCallMonitor(uuid, extension, {
    label: member ? userDisplayName(member) : formatPhoneNumber(callerNumber),
    side: member ? 'agent' : 'peer',
    mode,
    audioMuted: transcriptOnly,
    target,
  })
  return true
}
