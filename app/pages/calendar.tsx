import { Later } from '@/ui/Later'
import { LoadingPage } from '@/ui/LoadingPage'

const loadPage = () => import('@/features/calendar/page/CalendarPage')

export default function Calendar() {
  return <Later load={loadPage} instead={<LoadingPage>Loading calendar…</LoadingPage>} />
}
