import { expect, it } from 'vitest'
import { type ActiveCall, activeCallMatchesNumber, buildActiveCallOwnerMap } from './activeCall'

const call = (remoteNumber: string, more: Partial<ActiveCall> = {}) =>
  ({ id: remoteNumber, remoteNumber, localNumber: '12025550100', state: 'active', ...more }) as ActiveCall

it.each([
  ['with the country code on one side only', '12025550123', '(202) 555-0123', null, true],
  ['of another line', '12025550123', '2025550123', '12025550199', false],
  ['of this line', '12025550123', '2025550123', '2025550100', true],
  ['without digits', 'Unknown', '2025550123', null, false],
  ['that is none', '12025550123', '', null, false],
])('matches a number %s', (_, remote, peer, owner, matches) => {
  expect(activeCallMatchesNumber(call(remote), peer, owner)).toBe(matches)
  expect(activeCallMatchesNumber(call(remote, { isMonitor: true }), peer, owner)).toBe(false)
})

it('gives each conversation one call and each call one conversation', () => {
  const conversations = [1, 2, 3].map(id => ({ id, peerNumber: '2025550123', ownerNumber: '2025550100' }))
  const calls = [call('12025550123', { id: 'a' }), call('2025550123', { id: 'b' }), call('205', { id: 'c' })]
  const owners = buildActiveCallOwnerMap(conversations, calls)
  expect([...owners].map(([id, { id: callId }]) => [id, callId])).toEqual([
    [1, 'a'],
    [2, 'b'],
  ])
})
