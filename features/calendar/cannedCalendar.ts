/** The calendars of the made-up company. The program's own door to them: the screens have no other. */
export { MOCK_CALENDARS, MOCK_EVENTS } from '@/canned/data/calendar'

/** The day on which everything happens there. */
export const MOCK_TODAY = new Date(2026, 4, 15)
