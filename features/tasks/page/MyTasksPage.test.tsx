import { createMemoryRouter, RouterProvider } from 'react-router'
import { beforeEach, expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { appBus } from '@/core/appBus'
import type { Profile } from '@/core/services/records'
import { replaceTransport } from '@/core/services/serviceClients'
import { useAuthStore } from '@/core/session/session'
import { fakeWire, refuse } from '@/test/wire'
import { MyTasksPage } from './MyTasksPage'

const board = (id: string, name: string) => ({ id, name, position: 1, members: [], statuses: [] })
const task = (id: string, workspaceId: string, dueDate: string | null = null) => ({
  id,
  title: id,
  workspaceId,
  dueDate,
  priority: 'normal',
})

async function open(answers: Parameters<typeof fakeWire>[0]) {
  const wire = fakeWire(answers)
  replaceTransport(wire.adapter)
  await render(<RouterProvider router={createMemoryRouter([{ path: '*', element: <MyTasksPage /> }])} />)
  return wire
}

beforeEach(() => {
  appBus.emit('auth:logout')
  useAuthStore.setState({ user: { uuid: 'me' } as Profile })
})

it('lists the own tasks by board, and those due first before the others', async () => {
  const lists: Record<string, unknown[]> = {
    b: [
      task('undated b', 'b'),
      task('undated a', 'b'),
      task('late', 'b', '2026-02-02'),
      task('early', 'b', '2026-02-01'),
    ],
    a: [task('moved', 'gone')],
  }
  const { sent } = await open({
    'GET /api/workspaces': { member: [board('b', 'Warehouse'), board('a', 'Sales')] },
    'GET /api/tasks': ({ params }: { params: { workspace: string } }) => ({
      member: lists[params.workspace],
    }),
  })
  await expect.element(page.getByRole('region', { name: 'Other board' })).toBeVisible()
  const rows = page.getByRole('region', { name: 'Warehouse' }).getByRole('button').elements()
  expect(rows.map(row => row.querySelector('.truncate')?.textContent)).toEqual([
    'early',
    'late',
    'undated a',
    'undated b',
  ])
  expect(sent.at(-1)?.config.params).toMatchObject({ 'assignees.userUuid': 'me', pagination: false })
})

it.each([
  [{ member: [] }, 'No tasks are assigned to you.'],
  [refuse(500, { detail: 'Out of order' }), 'Out of order'],
])('without boards says so only when there are none', async (answer, text) => {
  await open({ 'GET /api/workspaces': answer })
  await expect.element(page.getByText(text)).toBeVisible()
})
