import { AnalyticsDashboard } from '@/features/analytics/page/AnalyticsDashboard'

export default function Analytics() {
  return <AnalyticsDashboard />
}
