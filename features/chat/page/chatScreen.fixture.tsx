import type { InternalAxiosRequestConfig } from 'axios'
import { createMemoryRouter, RouterProvider } from 'react-router'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import Chats from '@/app/pages/chats'
import { appBus } from '@/core/appBus'
import type { Profile, User } from '@/core/services/records'
import { replaceTransport } from '@/core/services/serviceClients'
import { useAuthStore } from '@/core/session/session'
import { fakeWire } from '@/test/wire'
import type { PinnedRoom, Room } from '../chatRecords'
import { useChatViewStore } from '../chatViewStore'

export const me = 'me'

export const user = (uuid: string, firstName: string): User =>
  ({ id: uuid.length, uuid, firstName, lastName: 'Bell', email: `${uuid}@example.com` }) as User

let lastId = 0

/** The later a room is made, the longer ago its last message. */
export function room(type: Room['type'], name: string | null, fields: Partial<Room> = {}): Room {
  const id = (++lastId).toString(16).padStart(24, '0')
  const time = new Date(Date.UTC(2026, 11, 1) - lastId * 60_000).toISOString()
  const mine = { '@id': `/api/room_users/${id}`, userId: me, lastReadAt: null, lastReadMessageId: null }
  return {
    id,
    type,
    name,
    usersIds: [me],
    roomUsers: [{ ...mine, unreadCount: 0 }],
    lastMessage: { message: `<p>Last in ${name}</p>`, userId: me, createdAt: time, messageId: `m${id}` },
    createdAt: time,
    updatedAt: time,
    ...fields,
  }
}

interface Company {
  rooms?: Room[]
  users?: User[]
  pins?: PinnedRoom[]
  answers?: Record<string, unknown>
}

export function serveChat({ rooms = [], users = [], pins = [], answers = {} }: Company) {
  const wire = fakeWire({
    'GET /api/rooms': ({ params }: InternalAxiosRequestConfig) => ({
      member: rooms.filter(
        ({ id, type }) => type === (params.type ?? type) && (params['id[]'] ?? [id]).includes(id),
      ),
    }),
    ...Object.fromEntries(rooms.map(one => [`GET /api/rooms/${one.id}`, one])),
    'GET /api/pinned_rooms': { member: pins },
    'GET /api/users-all': { member: [user(me, 'Dana'), ...users] },
    'GET /api/messages': { member: [] },
    'GET /api/user_pins/unpinned': { member: [] },
    'GET /api/pin_folders': { member: [] },
    ...answers,
  })
  replaceTransport(wire.adapter)
  return wire
}

/** A row of the list. The open room's name stands above its messages as well. */
export const row = (name: string) => page.getByRole('button', { name: new RegExp(`^${name}`) }).first()

/** Nobody has been here before. */
export async function startAfresh() {
  localStorage.clear()
  appBus.emit('auth:logout')
  useChatViewStore.setState({ viewMode: 'conversation', lastRoomIds: {} })
  useAuthStore.setState({
    isLoggedIn: true,
    accessToken: 't',
    user: { id: 1, uuid: me, email: '' } as Profile,
  })
  await page.viewport(1280, 800)
}

export async function visit(path: string) {
  const router = createMemoryRouter(
    [
      ...['/chats', '/chats/direct', '/chats/channels', '/chats/departments'].map(route => ({
        path: route,
        element: <Chats />,
      })),
      { path: '/calls', element: <h1>Calls</h1> },
    ],
    { initialEntries: [path] },
  )
  await render(
    <div style={{ height: 700, display: 'flex' }}>
      <RouterProvider router={router} />
    </div>,
  )
  const address = () => {
    const { pathname, search, hash } = router.state.location
    return pathname + search + hash
  }
  return { router, address }
}
