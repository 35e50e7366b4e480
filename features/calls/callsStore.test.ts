import { beforeEach, describe, expect, it, vi } from 'vitest'
import { appBus } from '@/core/appBus'
import { replaceTransport } from '@/core/services/serviceClients'
import { useSmsStore } from '@/features/conversations/pastTextsStore'
import type { ConversationItem } from '@/features/history/historyRecords'
import { fakeWire, heldAnswers, refuse, settled } from '@/test/wire'
import { useCallsStore } from './callsStore'

const OWN = '12025550101'
const PEER = '12025550199'

function call(id: number, fields: Partial<ConversationItem> = {}): ConversationItem {
  return {
    id,
    conversation: '/api/conversations/1',
    ownerNumber: OWN,
    peerNumber: PEER,
    type: 'call',
    recordingType: null,
    direction: 'inbound',
    missed: false,
    duration: 40,
    recordingPath: null,
    message: null,
    media: null,
    externalId: '',
    createdAt: '2026-03-02T10:00:00Z',
    ...fields,
  }
}
const sms = (id: number, fields: Partial<ConversationItem> = {}) => call(id, { type: 'sms', ...fields })
const run = (from: number, count: number) => Array.from({ length: count }, (_, index) => call(from - index))

const calls = useCallsStore.getState
const ids = (items: readonly ConversationItem[]) => items.map(({ id }) => id)

function serve(items: unknown) {
  const wire = fakeWire({ 'GET /api/conversation_items': items, 'POST /send-sms-sinch': { messageId: 'm1' } })
  replaceTransport(wire.adapter)
  return { params: () => wire.sent.map(({ config }) => config.params) }
}

beforeEach(() => appBus.emit('auth:logout'))

describe('the list of calls', () => {
  it('asks for exactly what is chosen', async () => {
    const wire = serve({ member: [] })
    useCallsStore.setState({
      filter: 'recordings',
      direction: 'outbound',
      ownerNumbers: [OWN, PEER],
      userUuids: ['ann'],
    })
    await calls().fetchCalls(true)
    expect(wire.params()).toEqual([
      {
        'order[id]': 'desc',
        itemsPerPage: 25,
        'search[type][]': 'call',
        'search[recordingType][]': 'recording',
        'search[direction][]': 'outbound',
        'search[ownerNumber][]': [OWN, PEER],
        'search[userUuid][]': ['ann'],
      },
    ])
  })

  it('goes on below the smallest id until a page is empty', async () => {
    const pages = [run(30, 2), run(20, 1), []]
    const wire = serve(() => ({ 'hydra:member': pages.shift() }))
    await calls().fetchCalls(true)
    await calls().fetchMoreCalls()
    await calls().fetchMoreCalls()
    await calls().fetchMoreCalls()
    expect(wire.params().map(params => params['id[lt]'])).toEqual([undefined, '29', '20'])
    expect(ids(calls().calls)).toEqual([30, 29, 20])
    expect(calls()).toMatchObject({ hasMoreCalls: false, callsCursor: 20 })
  })

  it('ends up with the numbers chosen last, though an earlier list is still on its way', async () => {
    const { hold, waiting } = heldAnswers()
    serve(hold)
    void calls().fetchCalls(true)
    calls().setOwnerNumbers([OWN])
    calls().setOwnerNumbers([OWN])
    const [all, own] = await waiting(2)
    own!.answer({ member: run(5, 1) })
    all!.answer({ member: run(9, 3) })
    await settled()
    expect(ids(calls().calls)).toEqual([5])
    expect(calls()).toMatchObject({ callsLoading: false, callsRevalidating: false })
  })

  it('says why it failed above the calls that were there, and never mixes two filters', async () => {
    useCallsStore.setState({ calls: run(9, 2), callsCursor: 8 })
    serve(refuse(503))
    calls().setFilter('missed')
    expect(calls()).toMatchObject({ callsLoading: false, callsRevalidating: true })
    await settled()
    expect(calls().callsError).toBe('Failed to fetch calls')
    expect(ids(calls().calls)).toEqual([9, 8])

    serve({ member: [call(7, { missed: true })] })
    await calls().fetchMoreCalls()
    expect(ids(calls().calls)).toEqual([7])
  })

  it.each<[string, Partial<ConversationItem>, object]>([
    ['of another number', { ownerNumber: '12025550102' }, { ownerNumbers: [OWN] }],
    ['in the other direction', {}, { direction: 'outbound' }],
    ['that was answered', {}, { filter: 'missed' }],
    ['without a voicemail', { recordingType: 'recording' }, { filter: 'voicemail' }],
    ['of another user', { answeredByUser: 'bob' }, { userUuids: ['ann'] }],
    ['that is a text', { type: 'sms' }, {}],
    ['that is listed', { id: 1 }, {}],
  ])('takes no live call %s', (_, fields, choice) => {
    useCallsStore.setState({ calls: [call(1)], ...choice })
    calls().addRealtimeCall(call(2, fields))
    expect(ids(calls().calls)).toEqual([1])
  })

  it('keeps 500 calls when live ones come, and can load the others again', () => {
    useCallsStore.setState({ calls: run(900, 500), callsCursor: 401, hasMoreCalls: false })
    calls().addRealtimeCall(call(901))
    expect(calls().calls).toHaveLength(500)
    expect(calls()).toMatchObject({ callsCursor: 402, hasMoreCalls: true })
  })
})

describe('the thread of a call', () => {
  it('stands around the call selected last, with live items of its numbers', async () => {
    const { hold, waiting } = heldAnswers()
    serve(hold)
    calls().setSelectedCall(call(10))
    void calls().fetchConversationItemsAroundCall(call(10))
    calls().setSelectedCall(call(20))
    void calls().fetchConversationItemsAroundCall(call(20))
    const requests = await waiting(4)
    for (const { config, answer } of requests.toReversed()) {
      const { 'id[lte]': upTo, 'id[gt]': above } = config.params
      answer({ member: upTo ? [call(upTo), call(upTo - 1)] : [call(above + 1)] })
    }
    await settled()
    calls().addRealtimeConversationItem(sms(30))
    calls().addRealtimeConversationItem(sms(31, { peerNumber: OWN }))
    expect(ids(calls().conversationItems)).toEqual([30, 21, 20, 19])
    expect(calls()).toMatchObject({ conversationItemsCursorOlder: 19, conversationItemsCursorNewer: 21 })
  })

  it('gives the selected call the transcript that its kept row lacks', async () => {
    const transcript = { summary: 'Asked for a price' }
    calls().setSelectedCall(call(10))
    serve({ member: [call(10, { transcript })] })
    await calls().fetchConversationItemsAroundCall(call(10))
    expect(calls().selectedCall?.transcript).toEqual(transcript)
  })
})

describe('over a restart', () => {
  const stored = () => JSON.parse(localStorage.getItem('calls-storage') ?? 'null')

  it('keeps the first 25 calls without their details, and goes on right below them', async () => {
    serve({ member: run(100, 40).map(item => ({ ...item, transcript: { summary: 'secret' } })) })
    await calls().fetchCalls(true)
    expect(stored().state).toMatchObject({ callsCursor: 76, hasMoreCalls: true })
    expect(stored().state.calls).toHaveLength(25)
    expect(JSON.stringify(stored())).not.toContain('secret')
  })

  it('writes nothing when only the selection changes', async () => {
    serve({ member: run(100, 3) })
    await calls().fetchCalls(true)
    const write = vi.spyOn(localStorage, 'setItem')
    calls().setSelectedCall(call(100))
    expect(write).not.toHaveBeenCalled()
    write.mockRestore()
  })

  it('leaves no call and no filter for the next user, also when an answer is late', async () => {
    const { hold, waiting } = heldAnswers()
    serve(hold)
    calls().setFilter('missed')
    calls().setSelectedCall(call(10))
    void calls().fetchConversationItemsAroundCall(call(10))
    const requests = await waiting(3)
    appBus.emit('auth:logout')
    const after = calls()
    for (const { answer } of requests) answer({ member: run(9, 2) })
    await settled()
    expect(calls()).toEqual(after)
    expect(after).toMatchObject({ calls: [], filter: 'all', selectedCall: null, conversationItems: [] })
    expect(stored()).toBeNull()
  })

  it('shows the next user no call of the last, who signed out before any was loaded', async () => {
    serve({ member: run(9, 2) })
    await calls().fetchCalls(true)
    vi.resetModules()
    const { useAuthStore } = await import('@/core/session/session')
    useAuthStore.getState().logout()
    const { useCallsStore } = await import('./callsStore')
    expect(useCallsStore.getState().calls).toEqual([])
  })

  it.each([0, 2])('drops what version %i stored', async version => {
    const record = { state: { calls: run(9, 2), filter: 'missed' }, version }
    localStorage.setItem('calls-storage', JSON.stringify(record))
    await useCallsStore.persist.rehydrate()
    expect(calls()).toMatchObject({ calls: [], filter: 'all' })
  })
})

describe('texts', () => {
  const texts = useSmsStore.getState

  it('lists texts of the chosen numbers alone', async () => {
    const wire = serve({ member: [sms(3)] })
    useSmsStore.setState({ ownerNumbers: [OWN], direction: 'all' })
    texts().resetMessages()
    await texts().fetchMessages(true)
    expect(wire.params()[0]).toMatchObject({ 'search[type][]': 'sms', 'search[ownerNumber][]': [OWN] })
    texts().addRealtimeSms(sms(4))
    texts().addRealtimeSms(sms(5, { ownerNumber: PEER }))
    texts().addRealtimeSms(call(6))
    expect(ids(texts().messages)).toEqual([4, 3])
  })

  it('shows an answer at once, follows its delivery and takes the echo for it', async () => {
    serve({ member: [] })
    expect(await texts().sendConversationSms('Hi')).toEqual({
      success: false,
      error: 'No conversation selected',
    })
    texts().setSelectedMessage(sms(1))
    await texts().sendConversationSms('Hi')
    texts().applySmsStatus({ externalId: 'm1', status: 'failed', statusError: 'Unreachable' })
    expect(texts().conversationItems).toMatchObject([
      { message: 'Hi', status: 'failed', statusError: 'Unreachable' },
    ])
    texts().addRealtimeConversationItem(sms(8, { externalId: 'm1' }))
    expect(ids(texts().conversationItems)).toEqual([8])
  })
})
