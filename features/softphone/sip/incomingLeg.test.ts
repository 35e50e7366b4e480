import type { Invitation } from 'sip.js'
import { expect, it } from 'vitest'
import type { ActiveCall } from '../activeCall'
import { findSameCall, type IncomingLeg, parseIncomingLeg } from './incomingLeg'

const NOW = 1_800_000_000_000

interface Leg {
  callId?: string
  uuid?: string
  from?: string
  to?: string
}

const arriving = ({ callId = 'b', uuid, from = '+12025550123', to = '12025550100' }: Leg) =>
  ({
    invitation: { request: { callId } },
    remoteNumber: from,
    localNumber: to,
    sipCallUuid: uuid,
  }) as IncomingLeg

const ringing = (seconds: number) => ({
  call: {
    remoteNumber: '12025550123',
    localNumber: '12025550100',
    callUuid: 'one',
    startTime: new Date(NOW - seconds * 1000),
  } as ActiveCall,
  sipCallId: 'a',
})

it.each([
  ['the same Call-ID', 10, { callId: 'a', from: 'Unknown' }, 'call-id'],
  ['the same uuid', 10, { uuid: 'one', from: 'Unknown' }, 'call-uuid'],
  ['the same uuid, too late', 10.1, { uuid: 'one' }, undefined],
  ['the same caller at once', 2, {}, 'caller'],
  ['the same caller, who calls again', 2.5, {}, undefined],
  ['the same caller to another number', 0, { to: '12025550101' }, undefined],
  ['a caller without a number', 0, { from: 'Unknown' }, undefined],
])('a leg with %s after %s seconds', (_, seconds, leg, reason) => {
  expect(findSameCall(arriving(leg), [ringing(seconds)], NOW)?.reason).toBe(reason)
})

it.each([
  ['Ann Li', 'Ann Li'],
  ['Studio 54', 'Studio 54'],
  ['12025550123', undefined],
  ['+1 (202) 555-0123', undefined],
  // Forwarded: the number shown is that of the line it came over.
  ['+1 202 555 0199', '+1 202 555 0199'],
  ['', undefined],
])('a caller who is announced as "%s" has the name %s', (displayName, name) => {
  const invitation = {
    request: { getHeader: () => undefined },
    remoteIdentity: { uri: { user: '12025550123' }, displayName },
    localIdentity: { uri: { user: '1001' } },
  }
  expect(parseIncomingLeg(invitation as unknown as Invitation, '1001').remoteName).toBe(name)
})
