import { config } from '@/core/config'
import { createServiceClient } from '@/core/services/serviceClients'
import { useAuthStore } from '@/core/session/session'
import type { ActiveCall } from '../activeCall'

const client = createServiceClient(config.api.callStateUrl, { retries: false, goesAtOnce: () => true })

/** Tells the service that a call was answered. Nothing waits for it. */
export function reportAnsweredCall(call: ActiveCall): void {
  const { user } = useAuthStore.getState()
  const report = {
    uuid: call.callUuid ?? call.id,
    data: {
      direction: call.direction,
      remoteNumber: call.remoteNumber,
      remoteName: call.remoteName,
      companyName: call.companyName,
      localNumber: call.localNumber,
      localCompanyName: call.localCompanyName,
      createdAt: call.startTime.toISOString(),
      answeredAt: call.answerTime?.toISOString(),
      userUuid: user?.uuid,
      userFirstName: user?.firstName ?? undefined,
      userLastName: user?.lastName ?? undefined,
    },
  }
  client.post('/calls', report).catch(error => {
    console.error('[CallStateAPI] Failed to create call:', error.message)
  })
}
