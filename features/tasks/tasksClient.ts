import { config } from '@/core/config'
import { createServiceClient } from '@/core/serviceClients'

export const tasksClient = createServiceClient(config.api.tasksUrl, {
  headers: { Accept: 'application/ld+json' },
})
