import { useEffect, useState } from 'react'
import { useStore } from 'zustand'
import { config } from '@/core/config'
import { useAuthStore } from '@/core/session/session'
import { calendarMonthKey } from '../eventTimes'
import { createCalendarData } from './calendarData'

/** The calendars, and the events of the month around a date. */
export function useCalendarData(cursor: Date) {
  const [data] = useState(createCalendarData)
  const state = useStore(data)
  const isLoggedIn = useAuthStore(s => s.isLoggedIn)
  const isReady = useAuthStore(s => !s.isLoggedIn || s.sessionReady) || config.mockData
  const live = !config.mockData
  const month = calendarMonthKey(cursor)

  useEffect(() => {
    if (live && isLoggedIn) return data.follow()
  }, [data, live, isLoggedIn])
  // biome-ignore lint/correctness/useExhaustiveDependencies: another day of the same month has the same events
  useEffect(() => {
    if (isReady) return data.openMonth(cursor)
  }, [data, month, isLoggedIn, isReady])

  return { ...state, data, live, isLoggedIn }
}
