import type { Profile } from '@/core/services/records'
import { replaceTransport } from '@/core/services/serviceClients'
import { useAuthStore } from '@/core/session/session'
import { cannedCalendar } from '@/features/calendar/cannedCalendar'
import { usePhoneStore } from '@/features/lines/ownLinesStore'
import { MOCK_CALENDARS, MOCK_EVENTS } from './data/calendar'
import { MOCK_TOKENS, MOCK_USER } from './data/team'
import { installDeveloperHooks } from './developerHooks'
import { mockAdapter } from './mockTransport'

// Here and not in the component: the first screen asks for its data while it is drawn.
replaceTransport(mockAdapter)
useAuthStore.setState({
  user: MOCK_USER as Profile,
  accessToken: MOCK_TOKENS.token,
  shortToken: MOCK_TOKENS.shortToken,
  refreshToken: MOCK_TOKENS.refresh_token,
  isLoggedIn: true,
  sessionReady: true,
  isLoading: false,
  error: null,
})
usePhoneStore.getState().setPhoneNumbersFromApi(MOCK_USER.numbers)
Object.assign(cannedCalendar, { calendars: MOCK_CALENDARS, events: MOCK_EVENTS })
installDeveloperHooks()

/** Signs in to the made-up company as soon as this file loads. Loaded by mock builds alone. */
export function MockBootstrap() {
  return null
}
