import { useLayoutEffect, useRef } from 'react'
import { refreshSession, useAuthStore } from '@/core/session/session'
import { useUserSettingsStore } from '@/core/session/userSettingsStore'
import { useUsersStore } from '@/features/directory/usersStore'

/** Renews the stored session when its pages open; the loads wait for the fresh token. */
export function AuthRefreshProvider() {
  const hasRun = useRef(false)
  // Before the page beside it asks for anything: without a network that would fail instead of waiting.
  useLayoutEffect(() => {
    if (hasRun.current) return
    hasRun.current = true
    if (!useAuthStore.getState().isLoggedIn) return
    void refreshSession()
    void useUsersStore.getState().fetchAllUsers()
    void useUserSettingsStore.getState().load()
  }, [])
  return null
}
