import type { InternalAxiosRequestConfig } from 'axios'
import { toast } from 'sonner'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { appBus } from '@/core/appBus'
import { replaceTransport } from '@/core/services/serviceClients'
import type { Conversation, ConversationItem } from '@/features/history/historyRecords'
import { usePhoneStore } from '@/features/lines/ownLinesStore'
import { fakeWire, heldAnswers, refuse, settled } from '@/test/wire'
import { useConversationsStore } from './conversationsStore'

const OWN = '12025550101'
const OTHER_OWN = '12025550102'

function conversation(id: number, fields: Partial<Conversation> = {}): Conversation {
  return {
    '@id': `/api/conversations/${id}`,
    '@type': 'Conversation',
    id,
    ownerNumber: OWN,
    peerNumber: `1202555${String(id).padStart(4, '0')}`,
    unreadCount: 0,
    updatedAt: `2026-03-01T10:00:${String(60 - id).padStart(2, '0')}Z`,
    ...fields,
  }
}

/** An inbound text in conversation 1 unless told otherwise. */
function item(id: number, fields: Partial<ConversationItem> = {}): ConversationItem {
  return {
    id,
    conversation: '/api/conversations/1',
    ownerNumber: OWN,
    peerNumber: '12025550001',
    type: 'sms',
    recordingType: null,
    direction: 'inbound',
    missed: null,
    duration: null,
    recordingPath: null,
    message: `text ${id}`,
    media: null,
    externalId: `x${id}`,
    createdAt: '2026-03-02T10:00:00Z',
    ...fields,
  }
}

const store = useConversationsStore.getState
const listed = (...conversations: Conversation[]) => ({
  byId: new Map(conversations.map(one => [one.id, one])),
  order: conversations.map(({ id }) => id),
})
const ids = () => store().conversations.map(({ id }) => id)
const itemIds = () => store().items.map(({ id }) => id)

function serve(answers: Record<string, unknown>) {
  const wire = fakeWire({ 'PATCH /api/conversations/1': {}, 'PATCH /api/conversations/2': {}, ...answers })
  replaceTransport(wire.adapter)
  return wire
}

beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue()
  appBus.emit('auth:logout')
  serve({})
})

it('counts a text that comes while the unread ones are counted', async () => {
  const { hold, waiting } = heldAnswers()
  serve({ 'GET /api/conversations/unread_count': hold })
  const read = store().fetchTotalUnreadCount()
  const [early] = await waiting(1)
  store().updateConversationFromRealtime(item(1))
  early!.answer({ totalUnreadCount: 4 })
  const [, late] = await waiting(2)
  late!.answer({ totalUnreadCount: 5 })
  await read
  expect(store().totalUnreadCount).toBe(5)
})

describe('the list', () => {
  it('asks once for the same page, filter and numbers', async () => {
    const wire = serve({ 'GET /api/conversations': { member: [conversation(1)] } })
    await Promise.all([
      store().fetchConversations([OWN], true, { unreadOnly: true }),
      store().fetchConversations([OWN], true, { unreadOnly: true }),
    ])
    expect(wire.sent.map(({ config }) => config.params)).toEqual([
      { 'order[updatedAt]': 'desc', page: 1, 'search[ownerNumber][]': [OWN], 'unreadCount[gt]': 0 },
    ])
  })

  it('drops the slow answer for the line chosen before', async () => {
    const { hold, waiting } = heldAnswers()
    serve({ 'GET /api/conversations': hold })
    void store().fetchConversations([OWN], true)
    void store().fetchConversations([OTHER_OWN], true)
    const [first, second] = await waiting(2)
    second!.answer({ member: [conversation(2)] })
    first!.answer({ member: [conversation(1)] })
    await settled()
    expect(ids()).toEqual([2])
    expect(store().conversationsLoading).toBe(false)
  })

  it('adds further pages without repeating anybody, until no next one is named', async () => {
    const pages = [
      { member: [conversation(1), conversation(2)], view: { next: '/next' } },
      { 'hydra:member': [conversation(2), conversation(3)] },
    ]
    const wire = serve({ 'GET /api/conversations': () => pages.shift() })
    await store().fetchConversations([], true)
    await store().fetchMoreConversations([])
    await store().fetchMoreConversations([])
    expect(ids()).toEqual([1, 2, 3])
    expect(wire.sent).toHaveLength(2)
  })

  it('keeps what came live while the first page was on its way', async () => {
    const { hold, waiting } = heldAnswers()
    serve({ 'GET /api/conversations': hold })
    store().resetConversations()
    void store().fetchConversations([], true)
    const [page] = await waiting(1)
    store().updateConversationFromRealtime(item(7, { conversation: '/api/conversations/9' }))
    page!.answer({ member: [conversation(1)] })
    await settled()
    expect(ids()).toEqual([9, 1])
  })

  it('keeps read what was read while an older answer was on its way', async () => {
    useConversationsStore.setState(listed(conversation(1, { unreadCount: 2 }), conversation(2)))
    const { hold, waiting } = heldAnswers()
    serve({ 'GET /api/conversations': hold, 'PATCH /api/conversations/1': {} })
    void store().fetchConversations([], true)
    const [page] = await waiting(1)
    await store().markConversationRead(1)
    const later = conversation(2, { unreadCount: 1, updatedAt: '2026-03-03T10:00:00Z' })
    page!.answer({ member: [later, conversation(1, { unreadCount: 2 })] })
    await settled()
    expect(store().conversations).toMatchObject([
      { id: 2, unreadCount: 1 },
      { id: 1, unreadCount: 0 },
    ])
  })

  it('comes back as it was before that of the unread, with what happened since', async () => {
    serve({ 'GET /api/conversations': { member: [conversation(1), conversation(2)] } })
    await store().fetchConversations([OWN], true)
    store().resetConversations([OWN], { unreadOnly: true })
    expect(ids()).toEqual([])
    await store().fetchConversations([OWN], true, { unreadOnly: true })
    store().updateConversationFromRealtime(item(7, { conversation: '/api/conversations/2' }))
    store().resetConversations([OWN])
    expect(store().conversations).toMatchObject([{ id: 2, unreadCount: 1 }, { id: 1 }])
    store().resetConversations([OTHER_OWN])
    expect(ids()).toEqual([])
  })

  it('keeps its rows and says why when loading fails', async () => {
    useConversationsStore.setState(listed(conversation(1)))
    serve({ 'GET /api/conversations': refuse(500) })
    await store().fetchConversations([], true)
    expect(ids()).toEqual([1])
    expect(store().conversationsError).toBe('Failed to fetch conversations')
  })

  it('takes nothing of the former user after sign-out', async () => {
    const { hold, waiting } = heldAnswers()
    serve({
      'GET /api/conversations': hold,
      'GET /api/conversations/1': hold,
      'GET /api/conversation_items': hold,
      'GET /api/conversations/unread_count': hold,
      'GET /api/pinned_conversations': hold,
      'GET /api/conversation/1/pinned': hold,
    })
    void store().fetchConversations([], true)
    void store().fetchConversation(1)
    void store().fetchItems(1, true)
    void store().fetchTotalUnreadCount()
    void store().fetchPinnedConversations()
    void store().fetchPinnedItems(1)
    const requests = await waiting(6)
    appBus.emit('auth:logout')
    const after = store()
    for (const { config, answer } of requests) {
      answer(config.url?.endsWith('/1') ? conversation(1) : { member: [item(1)], totalUnreadCount: 4 })
    }
    await settled()
    expect(store()).toEqual(after)
    expect(after).toMatchObject({ conversations: [], conversationsLoading: false, totalUnreadCount: 0 })
  })
})

describe('after a lost connection', () => {
  const pages = (page: Conversation[]) => ({ 'GET /api/conversations': { member: page } })
  const missed = conversation(2, { unreadCount: 1, updatedAt: '2026-03-02T10:00:00Z' })

  it('takes in what was missed, and leaves the other rows', async () => {
    serve(pages([1, 2, 3, 4].map(id => conversation(id))))
    await store().fetchConversations([], true)
    serve(pages([missed, conversation(1)]))
    await store().catchUp()
    expect(ids()).toEqual([2, 1, 3, 4])
    expect(store().conversations[0]!.unreadCount).toBe(1)
  })

  it('begins anew when more was missed than one page tells', async () => {
    serve(pages([conversation(3), conversation(4)]))
    await store().fetchConversations([], true)
    serve(pages([missed, conversation(1)]))
    await store().catchUp()
    expect(ids()).toEqual([2, 1])
  })

  it('completes the open conversation and marks it read', async () => {
    const answers = { ...pages([conversation(2)]), 'GET /api/conversation_items': { member: [item(12)] } }
    const older = { 'GET /api/conversation_items': { member: [item(11), item(10)] } }
    serve(answers)
    await store().fetchConversations([], true)
    store().setSelectedConversation(conversation(2))
    await store().fetchItems(2, true)
    serve(older)
    await store().fetchMoreItems(2)
    expect(itemIds()).toEqual([12, 11, 10])

    const arrived = {
      'GET /api/conversation_items': { member: [item(13), item(12, { status: 'delivered' })] },
    }
    const wire = serve({ ...pages([missed]), ...arrived })
    await store().catchUp()
    await settled()
    expect(itemIds()).toEqual([13, 12, 11, 10])
    expect(store().items[1]!.status).toBe('delivered')
    expect(wire.lines()).toContain('PATCH /api/conversations/2')
    expect(store().conversations[0]!.unreadCount).toBe(0)

    // Its user wants to come back to it.
    await store().markConversationUnread(2)
    await store().catchUp()
    await settled()
    expect(wire.lines().filter(line => line === 'PATCH /api/conversations/2')).toHaveLength(2)
  })
})

describe('the open conversation', () => {
  beforeEach(() => store().setSelectedConversation(conversation(1)))

  it('shows the items of the conversation opened last, whichever answer is late', async () => {
    const { hold, waiting } = heldAnswers()
    serve({ 'GET /api/conversation_items': hold })
    void store().fetchItems(1, true)
    void store().fetchItems(2, true)
    const [first, second] = await waiting(2)
    second!.answer({ member: [item(20)] })
    first!.answer({ member: [item(10)] })
    await settled()
    expect(itemIds()).toEqual([20])
  })

  it('shows what it held before while it is read again', async () => {
    const { hold, waiting } = heldAnswers()
    serve({ 'GET /api/conversation_items': hold })
    void store().fetchItems(1, true)
    const requests = await waiting(1)
    requests[0]!.answer({ member: [item(2), item(1)] })
    await settled()
    void store().fetchItems(2, true)
    expect(itemIds()).toEqual([])
    void store().fetchItems(1, true)
    expect(itemIds()).toEqual([2, 1])
    await waiting(3)
    requests[2]!.answer({ member: [item(3), item(2, { message: 'Read again' }), item(1)] })
    await settled()
    expect(store().items.map(({ message }) => message)).toEqual(['text 3', 'Read again', 'text 1'])

    // Nobody could see that newer ones may be missing.
    serve({ 'GET /api/conversation_items': refuse(500) })
    store().resetItems()
    await store().fetchItems(1, true)
    expect(store()).toMatchObject({ items: [], itemsError: 'Failed to fetch items' })
  })

  it('joins pages from both sides of a jump with live items, each once, newest first', async () => {
    const answers: Record<string, ConversationItem[]> = {
      'lte 50': [item(50), item(49)],
      'gt 50': [item(51), item(52)],
      'lt 49': [item(48)],
      'gt 52': [item(53), item(60)],
      'gt 60': [item(60)],
    }
    const wire = serve({
      'GET /api/conversation_items': ({ params }: InternalAxiosRequestConfig) => {
        const [key, id] = Object.entries(params).find(([name]) => name.startsWith('id['))!
        return { member: answers[`${/\[(\w+)]/.exec(key)![1]} ${id}`] ?? [] }
      },
    })
    await store().fetchItemsAroundItem(1, 50)
    expect(store().highlightedItemId).toBe(50)
    store().addRealtimeItem(item(60))
    await store().fetchMoreItems(1)
    await store().fetchNewerItems(1)
    expect(itemIds()).toEqual([60, 53, 52, 51, 50, 49, 48])

    await store().fetchNewerItems(1)
    await store().fetchNewerItems(1)
    await store().fetchMoreItems(1)
    await store().fetchMoreItems(1)
    expect(store()).toMatchObject({ hasMoreNewerItems: false, hasMoreItems: false })
    expect(wire.sent).toHaveLength(6)
  })

  it('keeps live items out of a tab that excludes them', async () => {
    serve({ 'GET /api/conversation_items': { member: [] } })
    await store().fetchItems(1, true, { type: 'call' })
    store().addRealtimeItem(item(1))
    store().addRealtimeItem(item(2, { type: 'call' }))
    store().addRealtimeItem(item(3, { type: 'call', peerNumber: '12025559999' }))
    expect(itemIds()).toEqual([2])
  })

  it.each(['before', 'after'])('shows a sent text once when its echo comes %s the answer', async order => {
    const { hold, waiting } = heldAnswers()
    serve({ 'POST /send-sms-sinch': hold })
    const sending = store().sendSms(OWN, '12025550001', 'Hello')
    const [request] = await waiting(1)
    expect(JSON.parse(request!.config.data)).toEqual({ from: OWN, to: '12025550001', text: 'Hello' })

    const echo = item(5, { direction: 'outbound', externalId: 'm1' })
    if (order === 'before') store().addRealtimeItem(echo)
    request!.answer({ messageId: 'm1' })
    expect(await sending).toMatchObject({ success: true })
    if (order === 'after') {
      expect(store().items).toMatchObject([{ message: 'Hello', status: 'queued' }])
      store().applySmsStatus({ externalId: 'm1', status: 'sent' })
      expect(store().items[0]!.status).toBe('sent')
      store().addRealtimeItem(item(4))
      store().addRealtimeItem(echo)
    }
    expect(itemIds()).toEqual(order === 'before' ? [5] : [5, 4])
  })

  it('returns to the newest items when something is sent after a jump to an old one', async () => {
    const pages: Record<string, ConversationItem[]> = {
      'id[lte]': [item(5)],
      'id[gt]': [item(6)],
      '': [item(90)],
    }
    serve({
      'GET /api/conversation_items': ({ params }: InternalAxiosRequestConfig) => ({
        member: pages[Object.keys(params).find(name => name.startsWith('id[')) ?? ''],
      }),
      'POST /send-sms-sinch': { messageId: 'm1' },
    })
    await store().fetchItemsAroundItem(1, 5)
    await store().sendSms(OWN, '12025550001', 'Hello')
    await settled()
    expect(store().items).toMatchObject([{ message: 'Hello' }, { id: 90 }])
    expect(store().hasMoreNewerItems).toBe(false)
  })

  it('keeps a text out of the conversation that was opened while it was sent', async () => {
    const { hold, waiting } = heldAnswers()
    serve({ 'POST /send-sms-sinch': hold })
    const sending = store().sendSms(OWN, '12025550001', 'Hello')
    const [request] = await waiting(1)
    store().setSelectedConversation(conversation(2))
    request!.answer({ messageId: 'm1' })
    await sending
    expect(itemIds()).toEqual([])
  })

  it('brings transcripts, reactions and their removal to loaded items alone', () => {
    useConversationsStore.setState({ items: [item(1), item(2)], selectedItem: item(1) })
    const [, untouched] = store().items
    const reaction = { uuid: 'r1', emoji: '👍', userUuid: 'ann' }
    store().updateItemTranscript({ conversationItemId: 1, transcript: null })
    store().addRealtimeReaction(1, reaction)
    store().addRealtimeReaction(1, reaction)
    expect(store().items[0]).toMatchObject({ transcript: null, reactions: [reaction] })
    expect(store().selectedItem?.transcript).toBeNull()
    store().removeRealtimeReaction(1, 'r1')
    store().addRealtimeReaction(99, reaction)
    expect(store().items[0]!.reactions).toEqual([])
    expect(store().items[1]).toBe(untouched)
  })

  it('opens the conversation chosen last when an earlier one answers late', async () => {
    const { hold, waiting } = heldAnswers()
    serve({ 'GET /api/conversations/1': hold })
    const fetching = store().fetchConversation(1)
    const [request] = await waiting(1)
    store().setSelectedConversation(conversation(2))
    request!.answer(conversation(1))
    expect((await fetching).id).toBe(1)
    expect(store()).toMatchObject({ selectedConversation: { id: 2 }, selectedConversationLoading: false })
  })
})

describe('what is unread', () => {
  const totals = () => [store().totalUnreadCount, store().unreadByNumber]

  beforeEach(() => {
    useConversationsStore.setState({
      ...listed(conversation(1), conversation(2, { unreadCount: 3 })),
      conversationPins: [{ id: 70, position: 1, conversationId: 2 }],
      totalUnreadCount: 5,
      unreadByNumber: { [OWN]: 3 },
    })
  })
  const unread = (id: number) => store().conversations.find(c => c.id === id)?.unreadCount

  it.each([
    ['an inbound text', item(1), 1, 6],
    ['a missed call', item(1, { type: 'call', missed: true }), 1, 6],
    ['an answered call', item(1, { type: 'call', missed: false }), 0, 5],
    ['an outbound text', item(1, { direction: 'outbound' }), 0, 5],
  ])('%s in conversation 1', (_, live, count, total) => {
    useConversationsStore.setState(s => ({ order: s.order.toReversed() }))
    store().updateConversationFromRealtime(live)
    store().updateConversationFromRealtime(live)
    expect(ids()).toEqual([1, 2])
    expect([unread(1), store().totalUnreadCount]).toEqual([count, total])
  })

  it('counts nothing in the open conversation and marks it read', async () => {
    const wire = serve({})
    store().setSelectedConversation(conversation(1))
    store().updateConversationFromRealtime(item(1))
    await settled()
    expect([unread(1), ...totals()]).toEqual([0, 5, { [OWN]: 3 }])
    expect(wire.lines()).toEqual(['PATCH /api/conversations/1'])

    await store().markConversationUnread(1)
    store().updateConversationFromRealtime(item(2))
    await settled()
    expect([unread(1), ...totals()]).toEqual([0, 5, { [OWN]: 3 }])
  })

  it('leaves unread what comes while the service is slow to mark the rest as read', async () => {
    const { hold, waiting } = heldAnswers()
    serve({ 'PATCH /api/conversations/2': hold })
    const mark = store().markConversationRead(2)
    const [request] = await waiting(1)
    store().updateConversationFromRealtime(item(1, { conversation: '/api/conversations/2' }))
    request!.answer({})
    await mark
    expect([unread(2), ...totals()]).toEqual([1, 3, { [OWN]: 1 }])
  })

  it('keeps a text unread that the open tab hides, also when a call is shown there', async () => {
    const wire = serve({ 'GET /api/conversation_items': { member: [] } })
    store().setSelectedConversation(conversation(1))
    await store().fetchItems(1, true, { type: 'call' })
    store().updateConversationFromRealtime(item(1))
    store().updateConversationFromRealtime(item(2, { type: 'call', missed: false }))
    await settled()
    expect(unread(1)).toBe(1)
    expect(wire.lines()).not.toContain('PATCH /api/conversations/1')

    // Nothing hidden is left: what is seen from now on is read.
    store().markAllConversationsReadFromRealtime(OWN)
    store().updateConversationFromRealtime(item(3, { type: 'call', missed: true }))
    await settled()
    expect(wire.lines()).toContain('PATCH /api/conversations/1')
  })

  it.each([
    ['all numbers', {}, true],
    ['its line', { selectedPhoneId: 1, selectedCompanyUuid: 'acme' }, true],
    ['another line', { selectedPhoneId: 2, selectedCompanyUuid: 'acme' }, false],
    ['its company', { selectedPhoneId: null, selectedCompanyUuid: 'acme' }, true],
    ['another company', { selectedPhoneId: null, selectedCompanyUuid: 'other' }, false],
  ])('a first missed call with %s chosen', (_, choice, isListed) => {
    const lines = [
      { id: 1, number: OWN, companyUuid: 'acme' },
      { id: 2, number: OTHER_OWN, companyUuid: 'acme' },
      { id: 3, number: '12025550103', companyUuid: 'other' },
    ]
    usePhoneStore.setState({ phoneNumbers: lines as never, ...choice })
    const live = item(1, { conversation: { '@id': '/api/conversations/9' }, peerNumber: '12025550009' })
    store().updateConversationFromRealtime({ ...live, type: 'call', missed: true })
    expect(totals()).toEqual([6, { [OWN]: 4 }])
    expect(ids()).toEqual(isListed ? [9, 1, 2] : [1, 2])
  })

  it('carries media and the caller into the row', () => {
    const media = [{ url: 'a', contentType: 'image/png', size: 1 }]
    store().updateConversationFromRealtime(item(1, { message: '', media, caller_name: ' Ann ' }))
    expect(store().conversations[0]).toMatchObject({
      callerName: 'Ann',
      lastEvent: { type: 'sms', message: '', hasMedia: true, mediaCount: 1 },
    })
  })

  it.each([
    ['read', () => store().markConversationRead(2), 0, [2, { [OWN]: 0 }]],
    ['unread while it has unread texts', () => store().markConversationUnread(2), 1, [5, { [OWN]: 3 }]],
    ['read elsewhere', () => store().markConversationReadFromRealtime(2), 0, [2, { [OWN]: 0 }]],
    ['partly read elsewhere', () => store().markConversationUnreadFromRealtime(2, 1), 1, [3, { [OWN]: 1 }]],
    ['read with its line', () => store().markAllConversationsReadFromRealtime(OWN), 0, [2, { [OWN]: 0 }]],
    ['read with all others', () => store().markAllConversationsRead(), 0, [0, { [OWN]: 0 }]],
  ])('a conversation marked %s is so wherever it stands', async (_, mark, count, expected) => {
    store().setSelectedConversation(conversation(2, { unreadCount: 3 }))
    await mark()
    const pinned = store().pinnedConversations[0]!.conversation
    expect([unread(2), pinned.unreadCount, store().selectedConversation?.unreadCount]).toEqual(
      Array(3).fill(count),
    )
    expect(totals()).toEqual(expected)
  })

  it('says whether the service took a mark, and changes nothing when not', async () => {
    serve({ 'PATCH /api/conversations/2': refuse(500), 'GET /api/conversations': { member: [] } })
    expect(await store().markConversationRead(2)).toBe(false)
    expect([unread(2), store().totalUnreadCount]).toEqual([3, 5])
    expect(await store().markConversationReadByNumbers(OWN, '12025559999')).toBe(false)
  })

  it('finds a conversation that is not listed before marking it', async () => {
    const wire = serve({
      'GET /api/conversations': { member: [conversation(8, { unreadCount: 2 })] },
      'PATCH /api/conversations/8': {},
    })
    expect(await store().markConversationReadByNumbers(OWN, '12025550008')).toBe(true)
    expect(wire.lines()).toEqual(['GET /api/conversations', 'PATCH /api/conversations/8'])
    expect(totals()).toEqual([3, { [OWN]: 1 }])
  })
})

describe('pins', () => {
  const pin = (id: number, position: number) => ({ id, position, conversation: conversation(id) })
  const order = () => store().pinnedConversations.map(({ id, position }) => [id, position])

  beforeEach(async () => {
    serve({ 'GET /api/pinned_conversations': { member: [pin(3, 3), pin(1, 1), pin(2, 2)] } })
    await store().fetchPinnedConversations()
  })

  it('shows a new order at once and the old one when it is refused', async () => {
    const wire = serve({ 'PATCH /api/pinned_conversations/3/position': refuse(500) })
    const moving = store().reorderPinnedConversations(3, [3, 1, 2])
    expect(order()).toEqual([
      [3, 1],
      [1, 2],
      [2, 3],
    ])
    store().markConversationReadFromRealtime(1)
    await moving
    expect(wire.sent[0]!.body).toEqual({ position: 1 })
    expect(order()).toEqual([
      [1, 1],
      [2, 2],
      [3, 3],
    ])
  })

  it('pins, and unpins unless the service refuses, which is told', async () => {
    const tell = vi.spyOn(toast, 'error')
    serve({
      'POST /api/pinned_conversations': pin(4, 4),
      'DELETE /api/pinned_conversations/1': refuse(500),
      'DELETE /api/pinned_conversations/2': {},
    })
    await store().pinConversation(4)
    await Promise.all([store().unpinConversation(1), store().unpinConversation(2)])
    expect(store().pinnedConversations.map(({ id }) => id)).toEqual([1, 3, 4])
    expect(tell.mock.calls).toEqual([['Failed to unpin the conversation.']])
  })

  it('of an item stays with its own conversation', async () => {
    serve({
      'GET /api/conversation/2/pinned': { member: [] },
      'POST /api/conversation_items/5/pin': { id: 1, position: 1 },
      'POST /api/conversation_items/6/pin': { id: 2, position: 1 },
    })
    await store().fetchPinnedItems(2)
    await store().pinItem(item(5, { conversation: '/api/conversations/1' }))
    await store().pinItem(item(6, { conversation: '/api/conversations/2' }))
    expect(store().pinnedItems.map(({ conversationItem }) => conversationItem.id)).toEqual([6])
  })

  it('drops pinned items of a conversation that was left', async () => {
    const { hold, waiting } = heldAnswers()
    serve({ 'GET /api/conversation/1/pinned': hold, 'GET /api/conversation/2/pinned': { member: [] } })
    void store().fetchPinnedItems(1)
    const [first] = await waiting(1)
    await store().fetchPinnedItems(2)
    first!.answer({ member: [{ id: 1, position: 1, conversationItem: item(1) }] })
    await settled()
    expect(store()).toMatchObject({
      pinnedItems: [],
      pinnedItemsConversationId: 2,
      pinnedItemsLoading: false,
    })
  })
})

it('asks for a conversation without an older highlight', () => {
  store().requestConversation(4, 40)
  store().requestConversation(5)
  expect(store()).toMatchObject({ pendingConversationId: 5, highlightedItemId: null })
})
