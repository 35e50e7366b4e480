import { useSyncExternalStore } from 'react'
import { useAuthStore } from './session'

/** False until the stored session has been read back; what redirects on the session waits for it. */
export function useSessionRead(): boolean {
  return useSyncExternalStore(
    changed => useAuthStore.persist.onFinishHydration(changed),
    () => useAuthStore.persist.hasHydrated(),
  )
}
