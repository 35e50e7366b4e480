import type { Inviter } from 'sip.js'
import { expect, it, vi } from 'vitest'
import type { ActiveCall } from '../activeCall'
import { createLiveCall, isWaitingForAnswer } from './liveCall'

it('offers a hold again when the answer to the last one is long overdue', () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  const session = { pendingReinvite: true } as unknown as Inviter
  const call = createLiveCall(session, new AbortController(), { id: 'one' } as ActiveCall)
  call.reinviteSentAt = Date.now() - 31_000
  expect(isWaitingForAnswer(call)).toBe(true)
  call.reinviteSentAt = Date.now() - 40_000
  expect(isWaitingForAnswer(call)).toBe(false)
  expect(session).toEqual({ pendingReinvite: false })
})
