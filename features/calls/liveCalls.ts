import { useShallow } from 'zustand/react/shallow'
import { formatPhoneNumber } from '@/core/text/phoneText'
import type { ActiveCall } from '@/features/softphone/activeCall'
import { useActiveCallsStore } from '@/features/softphone/activeCallsStore'

/** The calls that screens, tray and call window show: a supervisor who listens in is none. */
export function liveCallsOf(calls: readonly ActiveCall[]): ActiveCall[] {
  return calls.filter(call => !call.isMonitor && call.state !== 'ended')
}

export function useLiveCalls(): readonly ActiveCall[] {
  return useActiveCallsStore(useShallow(s => liveCallsOf(s.calls)))
}

/** What the user can do with a call: answer it, wait for it, or talk. */
type CallPhase = 'incoming' | 'connecting' | 'up'

export function phaseOf({ state }: Pick<ActiveCall, 'state'>): CallPhase {
  if (state === 'incoming') return 'incoming'
  return state === 'active' || state === 'on-hold' ? 'up' : 'connecting'
}

/** How a call names its two ends. The number stands apart only beside a name. */
export function peerTextsOf(call: ActiveCall) {
  const number = formatPhoneNumber(call.remoteNumber)
  return {
    name: call.remoteName || number || 'Unknown',
    number: call.remoteName ? number : '',
    line: call.localPhoneName || formatPhoneNumber(call.localNumber),
  }
}
