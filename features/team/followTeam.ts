import { notifierSocket } from '@/core/services/sockets'
import { refreshSession } from '@/core/session/session'
import { undoAll } from '@/core/undoAll'
import { type UserPresence, usePresenceStore } from '@/features/directory/presence'
import { useActiveCallsMonitorStore } from './activeCallsMonitorStore'

/** Who is there, which calls run, and which numbers the user has. */
export function followTeam(): () => void {
  const presence = usePresenceStore.getState
  return undoAll([
    notifierSocket.on('presence:snapshot', (list: UserPresence[]) => presence().setSnapshot(list)),
    notifierSocket.on('user:status', (status: UserPresence) => presence().setUserStatus(status)),
    notifierSocket.on('active-calls:snapshot', list =>
      useActiveCallsMonitorStore.getState().setSnapshot(list),
    ),
    notifierSocket.on('numbers:updated', ({ addedNumbers, removedNumbers }) => {
      if (addedNumbers?.length || removedNumbers?.length) void refreshSession()
    }),
  ])
}
