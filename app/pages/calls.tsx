import { CallsPage } from '@/features/calls/page/CallsPage'

export default function Calls() {
  return <CallsPage />
}
