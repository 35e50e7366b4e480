import { MemoryRouter } from 'react-router'
import { beforeEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { replaceTransport } from '@/core/services/serviceClients'
import { useUserSettingsStore } from '@/core/session/userSettingsStore'
import { useNotificationSoundStore } from '@/core/sound/notificationSounds'
import { fakeWire, heldAnswers, refuse } from '@/test/wire'
import { useNotificationDurationStore } from '../noticeDurations'
import NotificationSettingsPanel from './NotificationSettingsPanel'

vi.mock('@/core/desktop/bridge', () => ({ bridge: { platform: 'linux' } }))

const show = () =>
  render(
    <MemoryRouter>
      <NotificationSettingsPanel />
    </MemoryRouter>,
  )
const button = (name: string) => page.getByRole('button', { name })

beforeEach(() => useUserSettingsStore.getState().reset())

it("lets one sound at a time be heard, and takes the user's own file", async () => {
  await show()
  await button('Preview SMS sound').click()
  await button('Preview Chat sound').click()
  await expect.element(button('Stop Chat sound')).toBeVisible()
  await expect.element(button('Preview SMS sound')).toBeVisible()
  await button('Stop Chat sound').click()

  const file = new File(['no sound at all'], 'bell.mp3', { type: 'audio/mpeg' })
  await userEvent.upload(page.getByLabelText('Sound file for SMS'), file)
  await expect.element(page.getByText('bell.mp3')).toBeVisible()
  expect(useNotificationSoundStore.getState().sounds.sms).toMatchObject({
    selectedSound: 'custom',
    customFileUrl: expect.stringMatching(/^blob:/),
  })
  await button('Remove bell.mp3').click()
  await expect.element(page.getByRole('combobox', { name: 'SMS sound' })).toHaveTextContent('Message Tap')
})

it('keeps how long cards stay, and turns back a switch that the service refuses', async () => {
  const held = heldAnswers()
  const settings = { id: 5, missedCall: true }
  const wire = fakeWire({ 'GET /api/user_settings': [settings], 'PATCH /api/user_settings/5': held.hold })
  replaceTransport(wire.adapter)
  await show()
  await page.getByRole('tab', { name: 'Notifications duration' }).click()
  await page.getByRole('combobox', { name: 'Tasks duration' }).click()
  await page.getByRole('option', { name: 'Until dismissed' }).click()
  expect(useNotificationDurationStore.getState().durations).toMatchObject({ task: null, sms: 10 })

  await page.getByRole('tab', { name: 'Calls & messages' }).click()
  const missed = page.getByRole('switch', { name: 'Missed calls' })
  await missed.click()
  await expect.element(missed).not.toBeChecked()
  const [save] = await held.waiting(1)
  expect(JSON.parse(save!.config.data)).toEqual({ missedCall: false })
  save!.answer(refuse(500))
  await expect.element(missed).toBeChecked()
})
