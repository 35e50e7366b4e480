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
