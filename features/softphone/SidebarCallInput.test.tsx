import { toast } from 'sonner'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import type { Profile, User } from '@/core/services/records'
import { useAuthStore } from '@/core/session/session'
import { useUsersStore } from '@/features/directory/usersStore'
import { usePhoneStore } from '@/features/lines/ownLinesStore'
import { useActiveCallsStore } from './activeCallsStore'
import { SidebarCallInput } from './SidebarCallInput'

const LINE = '14155550100'
/** The phone itself is not here: this is where its calls would begin. */
const makeCall = vi.fn<(number: string, from: string) => Promise<string | null>>()

beforeEach(() => {
  makeCall.mockReset().mockResolvedValue('call-1')
  useActiveCallsStore.setState({ isConnected: true, makeCall })
  const user = { uuid: 'u', sipExtension: '1001', companies: [{ country: 'US' }] }
  useAuthStore.getState().login(user as Profile, 'token')
  usePhoneStore.getState().setPhoneNumbersFromApi([{ id: 1, number: LINE }])
  useUsersStore.setState({ usersByUuid: { m: { uuid: 'm', sipExtension: '1002' } as User } })
})
afterEach(() => useAuthStore.getState().logout())

async function type(text: string) {
  const screen = await render(<SidebarCallInput />)
  const field = screen.getByLabelText('Phone number')
  await userEvent.fill(field, text)
  return { field, button: screen.getByRole('button', { name: 'Call', exact: true }) }
}

it.each([
  ['4155550142', '(415) 555-0142', '14155550142'],
  ['(415) 555-0142', '(415) 555-0142', '14155550142'],
  ['+44 20 7946 0018', '+44 20 7946 0018', '442079460018'],
  ['1002', '1002', '1002'],
  ['*97', '*97', '*97'],
  ['*331234567', '*331234567', '*331234567'],
  ['4155550142#5', '(415) 555-0142#5', '14155550142#5'],
])('shows %s as %s and dials %s', async (typed, shown, dialled) => {
  const { field, button } = await type(typed)
  await expect.element(field).toHaveValue(shown)
  await userEvent.click(button)
  expect(makeCall).toHaveBeenCalledExactlyOnceWith(dialled, LINE)
  await expect.element(field).toHaveValue('')
})

it.each([
  ['that could not be placed', () => Promise.resolve(null)],
  ['that failed', () => Promise.reject(new Error('No microphone'))],
])('says so and keeps the number of a call %s', async (_, answer) => {
  const log = vi.spyOn(console, 'error').mockReturnValue()
  makeCall.mockImplementation(answer)
  const { field, button } = await type('4155550142')
  await userEvent.keyboard('{Enter}')
  await vi.waitFor(() => expect(log.mock.lastCall?.[0]).toMatch(/^\[SidebarCallInput\] Call failed:/))
  expect(toast.getToasts().at(-1)).toMatchObject({ type: 'error', title: 'Failed to initiate call' })
  await expect.element(field).toHaveValue('(415) 555-0142')
  await expect.element(button).toBeEnabled()
  log.mockRestore()
})

it('calls colleagues alone without an own line', async () => {
  usePhoneStore.getState().clearSelectedPhoneOnly()
  const { field, button } = await type('4155550142')
  await expect.element(button).toBeDisabled()
  await userEvent.fill(field, '1002')
  await userEvent.click(button)
  expect(makeCall).toHaveBeenCalledExactlyOnceWith('1002', '1001')
})

it('keeps the caret where the user types', async () => {
  const { field } = await type('4155550142')
  const input = field.element() as HTMLInputElement
  input.setSelectionRange(3, 3)
  await userEvent.keyboard('99')
  expect(input.value.replace(/\D/g, '')).toBe('419955550142')
  expect(input.value.slice(0, input.selectionStart!).replace(/\D/g, '')).toBe('4199')
})
