import { Profiler } from 'react'
import { beforeEach, expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import type { User } from '@/core/services/records'
import { usePresenceStore } from './presence'
import { CompanyUserAvatar } from './UserAvatar'
import { useUsersStore } from './usersStore'

const users = Array.from({ length: 500 }, (_, i): User => {
  const uuid = `user-${i}`
  return { id: i, uuid, firstName: 'Ann', lastName: `Lee ${i}`, email: `ann${i}@example.com` }
})

beforeEach(() => {
  useUsersStore.setState({ usersByUuid: Object.fromEntries(users.map(user => [user.uuid, user])) })
  usePresenceStore.getState().reset()
})

it('redraws one colleague of 500 when one presence changes', async () => {
  const drawn: string[] = []
  await render(
    users.map(({ uuid }) => (
      <Profiler key={uuid} id={uuid} onRender={id => drawn.push(id)}>
        <CompanyUserAvatar uuid={uuid} withPresence withTooltip />
      </Profiler>
    )),
  )
  await expect.poll(() => document.querySelectorAll('[data-slot=avatar]').length).toBe(500)
  drawn.length = 0
  usePresenceStore.getState().setUserStatus({ userUuid: 'user-7', status: 'away', lastSeen: null })
  await expect.element(page.getByRole('img', { name: 'Away' })).toBeInTheDocument()
  expect(new Set(drawn)).toEqual(new Set(['user-7']))
})

it('says on a card who it is and since when the colleague is away', async () => {
  const lastSeen = new Date(Date.now() - 5 * 60_000).toISOString()
  usePresenceStore.getState().setSnapshot([{ userUuid: 'user-1', status: 'offline', lastSeen }])
  await render(
    <>
      <CompanyUserAvatar uuid="user-1" withPresence withTooltip />
      <CompanyUserAvatar uuid="stranger" withTooltip />
    </>,
  )
  expect(document.querySelector('[role=img]'), 'a presence dot').toBeNull()
  await userEvent.hover(page.getByText('A1'))
  const card = () => document.querySelector('[data-slot=tooltip-card]')?.textContent
  // Right after midnight that was yesterday.
  await expect.poll(card).toMatch(/Ann Lee 1ann1@example\.comOffline(5 minutes ago|Yesterday)/)

  usePresenceStore.getState().setUserStatus({ userUuid: 'user-1', status: 'dnd', lastSeen: null })
  await expect.poll(card).toContain('Do Not Disturb')
  // Whoever the directory does not know has no card: only what opens one has a state.
  const opensCard = (initials: string) =>
    page.getByText(initials, { exact: true }).first().element().closest('[data-state]')
  expect(opensCard('ST')).toBeNull()
  expect(opensCard('A1')).not.toBeNull()
})
