import type { ActiveCall } from '@/features/softphone/activeCall'
import { useActiveCallsStore } from '@/features/softphone/activeCallsStore'
import { liveCallsOf, phaseOf } from './liveCalls'

/** A recording that plays on would be heard by the next one on the line. Returns the operation that ends it. */
export const quietPlayers = () =>
  useActiveCallsStore.subscribe(({ calls }, before) => {
    if (talksIn(calls) <= talksIn(before.calls)) return
    for (const player of document.querySelectorAll<HTMLMediaElement>('audio, video')) {
      if (!player.muted) player.pause()
    }
  })

const talksIn = (calls: readonly ActiveCall[]) =>
  liveCallsOf(calls).filter(call => phaseOf(call) !== 'incoming').length
