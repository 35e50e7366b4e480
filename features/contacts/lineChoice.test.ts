import { beforeEach, describe, expect, it, vi } from 'vitest'
import { appBus } from '@/core/appBus'
import { replaceTransport } from '@/core/services/serviceClients'
import { type PhoneLine, usePhoneStore } from '@/features/lines/ownLinesStore'
import { fakeWire, lostConnection } from '@/test/wire'
import { resolveContactLine, suggestContactLine } from './lineChoice'

const sales = { id: 1, number: '12025550101', companyUuid: 'a' } as PhoneLine
const support = { id: 2, number: '12025550102', companyUuid: 'a' } as PhoneLine
const lines = [sales, support]
const ruth = { phoneNumbers: ['4155550164'] }

const written = (ownerNumber: string) => ({ member: [{ id: 1, ownerNumber, peerNumber: '14155550164' }] })
const picked = vi.fn(async () => support)

function serve(answer: unknown) {
  const wire = fakeWire({ 'GET /api/conversations': answer })
  replaceTransport(wire.adapter)
  return wire
}

beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue()
  vi.useRealTimers()
  appBus.emit('auth:logout')
  usePhoneStore.setState({ phoneNumbers: lines })
  picked.mockClear()
})

describe('the line for a contact', () => {
  it.each([
    // contact, last written to from, chosen, asked, line
    ['it belongs to', { ...ruth, ownerNumber: '2025550102' }, sales, sales, false, support],
    ['it is bound to', { ...ruth, ownerNumber: '19995550100', numberId: 2 }, sales, sales, false, support],
    ['last used', ruth, support, sales, false, support],
    ['the user works with', ruth, null, sales, false, sales],
    ['the user picks', ruth, null, null, true, support],
  ])('is the one %s', async (_, contact, lastUsed, chosen, isAsked, line) => {
    serve(lastUsed ? written(lastUsed.number) : { member: [] })
    usePhoneStore.setState({ selectedPhoneId: chosen?.id ?? null })
    expect(await resolveContactLine(contact, picked)).toBe(line)
    expect(picked).toHaveBeenCalledTimes(isAsked ? 1 : 0)
  })

  it('is the first one where nobody is asked', async () => {
    serve({ member: [] })
    expect(await suggestContactLine(ruth)).toBe(sales)
  })

  it('needs no look-up for a user with one line', async () => {
    const wire = serve(written(sales.number))
    usePhoneStore.setState({ phoneNumbers: [sales] })
    expect(await resolveContactLine(ruth, picked)).toBe(sales)
    expect(wire.sent).toEqual([])
  })
})

it.each([
  ['a conversation', written(support.number), 1],
  ['that there is none', { member: [] }, 1],
  ['no failure', lostConnection, 2],
])('remembers %s for five minutes', async (_, answer, requests) => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const wire = serve(answer)
  await resolveContactLine(ruth, picked)
  vi.advanceTimersByTime(299_000)
  await resolveContactLine(ruth, picked)
  expect(wire.sent).toHaveLength(requests)
  vi.advanceTimersByTime(300_000)
  await resolveContactLine(ruth, picked)
  expect(wire.sent).toHaveLength(requests + 1)
})
