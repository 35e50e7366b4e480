import { CalendarPage } from '@/features/calendar/page/CalendarPage'

export default function Calendar() {
  return <CalendarPage />
}
