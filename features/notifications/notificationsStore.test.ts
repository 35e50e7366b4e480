import { beforeEach, expect, it } from 'vitest'
import { appBus } from '@/core/appBus'
import { replaceTransport } from '@/core/services/serviceClients'
import { fakeWire, heldAnswers, refuse, settled } from '@/test/wire'
import { fromEvent, type NotificationEvent } from './notificationRecords'
import { useNotificationsStore } from './notificationsStore'

const store = useNotificationsStore.getState
const event = (id: number, fields: Partial<NotificationEvent> = {}): NotificationEvent => ({
  id,
  title: `Notice ${id}`,
  content: '',
  createdAt: '2026-12-31T10:00:00Z',
  ...fields,
})

function serve(answers: Record<string, unknown>) {
  const wire = fakeWire({ 'GET /api/notifications/unread-count': { totalUnreadCount: 9 }, ...answers })
  replaceTransport(wire.adapter)
  return wire
}

beforeEach(() => {
  serve({})
  store().reset()
})

it('lists a live notice once, counts it under its own type and shows an unknown type as system', () => {
  store().addFromEvent(event(1, { notificationType: 'email', showAlert: true }))
  store().addFromEvent(event(1))
  expect(store()).toMatchObject({ totalUnreadCount: 1, totalItems: 1, unreadByType: { email: 1 } })
  expect(store().notifications[0]!.notificationType).toBe('system')
  expect(store().alerts).toHaveLength(1)
})

it('takes back a refused mark and nothing that came meanwhile', async () => {
  const held = heldAnswers()
  serve({ 'POST /api/notifications/1/read': held.hold })
  store().addFromEvent(event(1))
  const marking = store().markAsRead(1)
  expect(store().totalUnreadCount).toBe(0)
  const [post] = await held.waiting(1)
  store().addFromEvent(event(2))
  post!.answer(refuse(500))
  await marking
  expect(store().notifications.map(one => [one.id, one.isRead])).toEqual([
    [2, false],
    [1, false],
  ])
  expect(store()).toMatchObject({ totalUnreadCount: 9, error: expect.stringContaining('500') })
})

it('ignores a count that was computed before a mark ended', async () => {
  const held = heldAnswers()
  serve({ 'POST /api/notifications/1/read': held.hold })
  store().addFromEvent(event(1))
  const marking = store().markAsRead(1)
  await held.waiting(1)
  await store().fetchUnreadCount()
  expect(store().totalUnreadCount).toBe(0)
  held.waiting(1).then(([post]) => post!.answer({}))
  await marking
})

it('keeps a mark that is newer than the list', async () => {
  const held = heldAnswers()
  serve({ 'GET /api/notifications': held.hold, 'POST /api/notifications/1/read': {} })
  store().addFromEvent(event(1))
  const fetching = store().fetchNotifications()
  const [request] = await held.waiting(1)
  await store().markAsRead(1)
  request!.answer({ member: [fromEvent(event(1))] })
  await fetching
  expect(store().notifications[0]).toMatchObject({ id: 1, isRead: true })
})

it('adds only what is new of a further page', async () => {
  const notices = [1, 2, 3].map(id => fromEvent(event(id)))
  serve({ 'GET /api/notifications': { member: notices.slice(1), totalItems: 3 } })
  store().addFromEvent(event(2))
  useNotificationsStore.setState({ hasNext: true })
  await store().fetchMore()
  expect(store().notifications.map(({ id }) => id)).toEqual([2, 3])
})

it('drops the answer for a user who has signed out', async () => {
  const held = heldAnswers()
  serve({ 'GET /api/notifications': held.hold })
  void store().fetchNotifications()
  const [request] = await held.waiting(1)
  appBus.emit('auth:logout')
  request!.answer([fromEvent(event(1))])
  await settled()
  expect(store()).toMatchObject({ notifications: [], loading: false })
})
