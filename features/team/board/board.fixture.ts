import type { User } from '@/core/services/records'
import type { ActiveCallLeg } from '../activeCallsMonitorStore'

export const member = (id: number, fields: Partial<User> = {}): User => ({
  id,
  uuid: `user-${id}`,
  email: `user-${id}@example.com`,
  firstName: 'Agent',
  lastName: String(id),
  roles: ['ROLE_USER'],
  sipExtension: String(200 + id),
  ...fields,
})

/** An answered call from a customer to the main line. */
export const leg = (uuid: string, fields: Partial<ActiveCallLeg> = {}): ActiveCallLeg => ({
  uuid,
  callUuid: `call-${uuid}`,
  node: 'fs1',
  direction: 'inbound',
  state: 'answered',
  callerNumber: '12025550123',
  destinationNumber: '14155550100',
  extension: '',
  domain: 'larkfield',
  createdAt: 1000,
  answeredAt: 2000,
  ...fields,
})
