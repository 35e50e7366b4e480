import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { room, serveChat, startAfresh } from './page/chatScreen.fixture'
import RoomPickerPopover from './RoomPickerPopover'
import { useChatStore } from './store/chatStore'

it('keeps the rooms in their places while messages arrive, so that one chooses the room one sees', async () => {
  await startAfresh()
  const [sales, support] = [room('public', 'sales'), room('public', 'support')]
  serveChat({ rooms: [sales, support] })
  await render(
    <RoomPickerPopover
      position={{ x: 50, y: 50 }}
      title="Forward to"
      icon={null}
      onSelectRoom={async () => {}}
      onClose={() => {}}
    />,
  )
  const names = () =>
    page
      .getByRole('option')
      .elements()
      .map(option => option.lastElementChild?.textContent)
  await expect.poll(names).toEqual(['sales', 'support'])
  // As after a message there.
  useChatStore.setState({ channels: [{ ...support, name: 'help' }, sales] })
  await expect.poll(names).toEqual(['sales', 'help'])
})

it('takes no click for a room that has just come to where another one was', async () => {
  await startAfresh()
  const [sales, storeroom] = [room('public', 'sales'), room('department', 'storeroom')]
  const ann = room('direct', 'Ann')
  serveChat({ rooms: [sales, ann] })
  await render(
    <RoomPickerPopover
      position={{ x: 50, y: 50 }}
      title="Forward to"
      icon={null}
      onSelectRoom={async () => {}}
      onClose={() => {}}
    />,
  )
  const last = () => page.getByRole('option').elements().at(-1)!
  await expect.poll(() => page.getByRole('option').elements()).toHaveLength(2)
  const pressed = ({ x, y }: DOMRect) => document.elementFromPoint(x + 20, y + 9)?.closest('[role=option]')
  await expect.poll(() => pressed(last().getBoundingClientRect())).toBe(last())
  const place = last().getBoundingClientRect()
  useChatStore.setState({ departmentRooms: [storeroom] })
  const seen = () => [page.getByRole('option').elements().length, pressed(place)]
  await expect.poll(seen, { interval: 5 }).toEqual([3, null])
  await expect.poll(() => pressed(place)?.textContent).toContain('storeroom')
})
