import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { appBus } from '@/core/appBus'
import { replaceTransport } from '@/core/services/serviceClients'
import { fakeWire, heldAnswers, refuse, settled } from '@/test/wire'
import { useEmailUiStore } from '../emailUiStore'
import { selectShownThreads, useEmailInboxStore } from './emailInboxStore'
import { useEmailUnreadStore } from './emailUnreadStore'
import { isKnownEmail } from './knownEmails'
import { inboxOfAll, type ListQuery } from './mailLists'
import { applyRemoteReadState, archiveThread, markThreadAsRead, trashThread } from './threadActions'

vi.mock('sonner', () => ({ toast: { error() {} } }))

const store = useEmailInboxStore.getState
const shown = () =>
  selectShownThreads(store())
    .map(({ threadId }) => threadId)
    .join(' ')

/** Conversation 7 came at 10:07; its newest mail is m7. */
const minute = (id: string) => `2026-05-12T10:${id.padStart(2, '0')}:00.000Z`
const thread = (id: string, fields = {}) => ({
  ...{ threadId: id, anchorEmailId: `m${id}`, accountId: 'a', latestMessageAt: minute(id), tags: [] },
  ...{ unreadCount: 0, isRead: true, messageCount: 1, subject: id, sender: 'Ann <ann@example.com>' },
  ...fields,
})
const page = (ids: string, hasMore = false, fields = {}) => ({
  items: ids
    .split(' ')
    .filter(Boolean)
    .map(id => thread(id, fields)),
  hasMore,
})
const email = (id: string) => ({
  ...{ id: `m${id}`, accountId: 'a', folder: 'INBOX', receivedAt: minute(id), isRead: false, subject: 'New' },
  ...{ sender: 'Ann <ann@example.com>', tags: [] },
})
const archive: ListQuery = { ...inboxOfAll, folder: 'ARCHIVE' }
const THREADS = 'GET /api/inbox/threads'

function start(answers: Record<string, unknown>) {
  const wire = fakeWire({
    'GET /api/inbox/emails/unread-count': { unreadCount: 0 },
    'GET /api/inbox/emails': { items: [] },
    ...answers,
  })
  replaceTransport(wire.adapter)
  return { ...wire, reads: () => wire.sent.filter(({ line }) => line === THREADS) }
}

beforeEach(() => appBus.emit('auth:logout'))
afterEach(() => vi.useRealTimers())

describe('a list of conversations', () => {
  it('comes back without a request until something in it may have changed', async () => {
    const wire = start({ [THREADS]: page('2 1') })
    await store().fetchEmails(inboxOfAll)
    await store().fetchEmails(archive)
    expect(await store().fetchEmails(inboxOfAll)).toMatchObject({ skipped: true, appended: 2 })
    expect(wire.reads()).toHaveLength(2)
    expect(isKnownEmail('a', 'm2')).toBe(true)

    store().markListSnapshotsDirty('a')
    const again = store().fetchEmails(archive)
    expect(shown()).toBe('2 1')
    await again
    expect(wire.reads()).toHaveLength(3)
    appBus.emit('auth:logout')
    expect(shown()).toBe('')
  })

  it.each([
    ['drops what is missing between its rows', page('9 7 6', true), '9 7 6 5 4'],
    ['drops all others when it is the whole list', page('9'), '9'],
    ['keeps all while older mail is on its way', { ...page(''), fillQueued: true }, '8 7 6 5 4'],
    ['keeps all when the service answers with single mails', refuse(500), 'm9 8 7 6 5 4'],
  ])('read again, %s', async (_, second, expected) => {
    const answers = [page('8 7 6', true), page('5 4'), second]
    start({ [THREADS]: () => answers.shift(), 'GET /api/inbox/emails': { items: [email('9')] } })
    await store().fetchEmails(inboxOfAll)
    expect(await store().fetchOlderEmails()).toEqual({ appended: 2, hasMore: false, error: null })
    await store().fetchEmails(inboxOfAll, { force: true })
    expect(shown()).toBe(expected)
  })

  it('keeps what came and what the user did while it was being read', async () => {
    const { hold, waiting } = heldAnswers()
    start({
      [THREADS]: hold,
      'POST /api/inbox/emails/a/m2/archive-thread': {},
      'POST /api/inbox/emails/a/m1/read-thread': {},
    })
    void store().fetchEmails(inboxOfAll)
    const [first] = await waiting(1)
    first!.answer(page('2 1', true, { unreadCount: 2, isRead: false }))
    await vi.waitFor(() => expect(shown()).toBe('2 1'))

    const again = store().fetchEmails(inboxOfAll, { force: true })
    const [, second] = await waiting(2)
    await archiveThread('a', 'm2')
    await markThreadAsRead('a', 'm1')
    store().upsertInboundEmail(email('3') as never)
    second!.answer(page('2 1', true, { unreadCount: 2, isRead: false }))
    await again
    expect(shown()).toBe('m3 1')
    expect(selectShownThreads(store())[1]).toMatchObject({ isRead: true, unreadCount: 0 })
  })

  it('is read once more for all who asked during a read, and never shows the answer of another', async () => {
    const { hold, waiting } = heldAnswers()
    const wire = start({ [THREADS]: hold })
    void store().fetchEmails(archive)
    const inbox = store().fetchEmails(inboxOfAll)
    await store().fetchEmails(inboxOfAll)
    await store().fetchEmails(inboxOfAll, { force: true })
    await store().fetchEmails(inboxOfAll, { force: true })
    const [first, second] = await waiting(2)
    second!.answer(page('2'))
    const [, , third] = await waiting(3)
    third!.answer(page('3'))
    await inbox
    first!.answer(page('1'))
    await settled()
    expect(shown()).toBe('3')
    expect(wire.reads()).toHaveLength(3)
  })

  it('asks again one second earlier when an older page brings nothing', async () => {
    const answers = [page('5 4', true), page('4'), page('3')]
    const wire = start({ [THREADS]: () => answers.shift() })
    await store().fetchEmails(inboxOfAll)
    expect(await store().fetchOlderEmails()).toMatchObject({ appended: 1 })
    expect(wire.reads().map(({ config }) => config.params.before)).toEqual([
      undefined,
      '2026-05-12T10:04:00.000Z',
      '2026-05-12T10:03:59.000Z',
    ])
  })

  it('leaves a mailbox that is gone for all mailboxes', async () => {
    useEmailUiStore.getState().setSelectedAccountId('gone')
    start({
      [THREADS]: ({ params }: { params: { accountId?: string } }) =>
        params.accountId ? refuse(404, { detail: 'Email account not found.' }) : page('1'),
    })
    await store().fetchEmails({ ...inboxOfAll, accountId: 'gone' })
    expect(shown()).toBe('1')
    expect(useEmailUiStore.getState().selectedAccountId).toBeNull()
  })

  it('looks for mail that is still being fetched, and asks for older mail, until another list is shown', async () => {
    vi.useFakeTimers()
    const answers = [{ ...page(''), fillQueued: true }, page(''), page('2'), page(''), page(''), page('1')]
    const wire = start({ [THREADS]: () => answers.shift() ?? page(''), 'POST /api/inbox/backfill': {} })
    await store().fetchEmails(inboxOfAll)
    await vi.advanceTimersByTimeAsync(3000)
    expect(shown()).toBe('2')

    const older = store().backfillOlderEmails()
    await vi.advanceTimersByTimeAsync(4000)
    expect(await older).toMatchObject({ appended: 1 })
    expect(shown()).toBe('2 1')

    const more = store().backfillOlderEmails()
    expect(await store().backfillOlderEmails()).toMatchObject({ skipped: true })
    await store().fetchEmails(archive)
    const before = wire.reads().length
    await vi.advanceTimersByTimeAsync(4000)
    expect(await more).toMatchObject({ skipped: true })
    expect(wire.reads()).toHaveLength(before)
  })
})

describe('what is done to a conversation', () => {
  it('comes back when the service refuses to archive it, and its count with it', async () => {
    useEmailUnreadStore.setState({ total: 3, byAccount: { a: 3 } })
    const { hold, waiting } = heldAnswers()
    start({
      [THREADS]: page('2 1', false, { unreadCount: 1, isRead: false }),
      'POST /api/inbox/emails/a/m2/archive-thread': hold,
      'GET /api/inbox/emails/unread-count': { unreadCount: 3 },
    })
    await store().fetchEmails(inboxOfAll)
    const archived = archiveThread('a', 'm2')
    expect(shown()).toBe('1')
    expect(useEmailUnreadStore.getState()).toEqual({ total: 2, byAccount: { a: 2 } })
    const [request] = await waiting(1)
    request!.answer(refuse(500))
    await archived
    await settled()
    expect(shown()).toBe('2 1')
    expect(useEmailUnreadStore.getState()).toEqual({ total: 3, byAccount: { a: 3 } })
  })

  it.each([
    ['archived, stays in', archiveThread, '2 1'],
    ['trashed, leaves', trashThread, '1'],
  ])('once %s "All Mail"', async (_, move, expected) => {
    const path = 'POST /api/inbox/emails/a/m2'
    start({ [THREADS]: page('2 1'), [`${path}/archive-thread`]: {}, [`${path}/trash-thread`]: {} })
    await store().fetchEmails({ ...inboxOfAll, folder: 'ALL' })
    await store().fetchEmails(inboxOfAll)
    await move('a', 'm2')
    expect(shown()).toBe('1')
    await store().fetchEmails({ ...inboxOfAll, folder: 'ALL' })
    expect(shown()).toBe(expected)
  })

  it('is the same in every list, and replaces no other record', async () => {
    start({ [THREADS]: page('3 2 1', false, { unreadCount: 3, isRead: false }) })
    await store().fetchEmails({ ...inboxOfAll, accountId: 'a' })
    await store().fetchEmails(inboxOfAll)
    const before = selectShownThreads(store())
    const event = { accountId: 'a', emailId: 'm2', isRead: true }
    expect(applyRemoteReadState({ ...event, thread: false })).toBe(true)
    const after = selectShownThreads(store())
    expect(after.map((one, index) => one === before[index])).toEqual([true, false, true])
    const counts = Object.values(store().lists).map(({ threads }) => threads[1]!.unreadCount)
    expect(counts).toEqual([2, 2])
    expect(applyRemoteReadState({ ...event, emailId: 'other', thread: true })).toBe(false)
  })
})
