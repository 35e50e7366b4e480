import { isCompanionWindow } from '@/core/desktop/companionWindow'
import { useAuthStore } from '@/core/session/session'
import { usePhoneStore } from '@/features/lines/ownLinesStore'

const MARK = 'marnu-company-start'

/**
 * Signs in to the company that `npm start` has opened, once for each start: whoever logs out stays out.
 * What an earlier start has left ends here, as when another user signs in.
 */
export async function signIn(): Promise<void> {
  const [start, email, password] = String(import.meta.env.MARNU_SIGN_IN).split(' ')
  if (isCompanionWindow || !email || !password || localStorage.getItem(MARK) === start) return
  const { persist, getState } = useAuthStore
  if (!persist.hasHydrated()) await new Promise<unknown>(resolve => persist.onFinishHydration(resolve))
  const { status } = await getState().loginWithCredentials(email, password)
  if (status !== 'ok') return
  localStorage.setItem(MARK, start!)
  usePhoneStore.getState().setPhoneNumbersFromApi(getState().user?.numbers ?? [])
}
