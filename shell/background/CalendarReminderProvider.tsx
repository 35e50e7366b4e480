import { useEffect } from 'react'
import { config } from '@/core/config'
import { useAuthStore } from '@/core/session/session'
import { followReminders } from '@/features/calendar/followReminders'

/** The events of the made-up company lie in the past. */
export function CalendarReminderProvider() {
  const isReady = useAuthStore(s => s.isLoggedIn && s.sessionReady) && !config.mockData
  useEffect(() => (isReady ? followReminders() : undefined), [isReady])
  return null
}
